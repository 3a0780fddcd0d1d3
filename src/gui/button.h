#pragma once

#include <functional>
#include <string>
#include <vector>

#include "display/symbol.h"

namespace qor {

// The symbols that a button shows in one of its states: normally, under the pointer, and while pressed. If
// `over` or `down` is empty, the button shows `normal` instead.
struct ButtonImages {
    std::string normal, over = {}, down = {};
};

// A button that shows a picture for each of its states. It calls `clicked` in every state, so the owner must
// check _getState() if some states are disabled.
class Button : public Container {
public:
    explicit Button(std::vector<ButtonImages> states, std::function<void()> onClick = {});

    void _setState(int index);
    int _getState() const { return m_state; }

    std::function<void()> clicked;  // may destroy the button
    std::function<void()> entered;  // called when the pointer enters the button

protected:
    explicit Button(std::function<void()> onClick);  // for derived classes that override refresh()

    // Updates the picture. Called when the state, isOver() or isDown() has changed.
    virtual void refresh();
    const ButtonImages& currentImages() const { return m_states[m_state]; }
    bool isOver() const { return m_over; }
    bool isDown() const { return m_down; }
    void setImage(const std::string& symbolName);

    // If true, a click ends the hover effect until the pointer enters the button again.
    bool m_resetsHoverOnClick = false;

private:
    void onEnter(PointerEvent&);
    void onLeave(PointerEvent&) { setFlag(m_over, false); }
    void onPress(PointerEvent&);
    void onRelease(PointerEvent&) { setFlag(m_down, false); }
    void onClick(PointerEvent&);
    void onRemovedFromStage();
    void setFlag(bool& flag, bool to);

    std::vector<ButtonImages> m_states;
    int m_state = 0;
    bool m_over = false, m_down = false;
    Own<Clip> m_image;
};

// A button that is a single symbol. The symbol has a frame for each state and shows the caption in its text
// `_info`. The button ignores the pointer when it is locked or selected.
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
