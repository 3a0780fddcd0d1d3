#pragma once

#include <functional>
#include <string>
#include <vector>

#include "display/symbol.h"

namespace qor {

// The pictures of one state of a button, by their names: as it lies there, under the pointer, and held down.
// Where one isn't named, the first stays.
struct ButtonImages {
    std::string normal, over = {}, down = {};
};

// A picture to press. A click is a press and a release on it; a press that is dragged away does nothing. All
// its states can be clicked: whoever owns it knows what a click means then.
class Button : public Container {
public:
    explicit Button(std::vector<ButtonImages> states, std::function<void()> onClick = {});

    void _setState(int index);
    int _getState() const { return m_state; }

    std::function<void()> clicked;  // may let go of the button
    std::function<void()> entered;  // by the pointer

protected:
    explicit Button(std::function<void()> onClick);  // for those that draw themselves

    virtual void refresh();  // after each change of what follows
    const ButtonImages& look() const { return m_states[m_state]; }
    bool isOver() const { return m_over; }
    bool isDown() const { return m_down; }
    void show(const std::string& picture);

    bool m_clickDims = false;  // after a click it lies there as if the pointer had left

private:
    void onEnter(PointerEvent&);
    void onLeave(PointerEvent&) { change(m_over, false); }
    void onPress(PointerEvent&);
    void onRelease(PointerEvent&) { change(m_down, false); }
    void onClick(PointerEvent&);
    void onLeft();
    void change(bool& flag, bool to);

    std::vector<ButtonImages> m_states;
    int m_state = 0;
    bool m_over = false, m_down = false;
    Own<Clip> m_picture;
};

// A button that is one drawing with a frame for each look, and with its caption in the part `_info`. Locked
// and chosen it is deaf.
class ClipButton : public Button {
public:
    enum State { NORMAL, LOCKED, SELECTED };

    ClipButton(std::string_view drawing, std::string caption, std::function<void()> onClick = {});

    void setText(std::string text);

protected:
    void refresh() override;

private:
    Own<Clip> m_clip;
    std::string m_caption;
};

}  // namespace qor
