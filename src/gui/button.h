#pragma once

#include <functional>
#include <string>
#include <vector>

#include "display/symbol.h"

namespace qor {

// Names of the pictures for one state of a button, such as enabled or disabled. `over` (under the pointer)
// and `down` (pressed) are optional.
struct ButtonImages {
    std::string normal, over = {}, down = {};
};

// A button with several states, such as enabled and disabled. A click calls `clicked` even if the
// button is shown as disabled.
class Button : public Container {
public:
    explicit Button(std::vector<ButtonImages> states, std::function<void()> onClick = {});

    void _setState(int index);
    int _getState() const { return m_state; }

    std::function<void()> clicked;  // may destroy the button
    std::function<void()> entered;

protected:
    explicit Button(std::function<void()> onClick);  // for derived classes that override refresh()

    // Called when the state, isOver() or isDown() has changed.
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

// A button made of one drawing with four frames: normal, under the pointer, locked and selected. The
// drawing's text field `_info` shows the caption. A locked or selected button ignores the pointer.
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
