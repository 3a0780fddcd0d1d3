/*
 * Turns pointer events into the look of a button and into calls of its owner. The handlers keep
 * two flags, for hovered and pressed; setFlag() calls refresh() when one changes, as _setState()
 * does for the state. Button then shows a picture, ClipButton a frame of its drawing.
 */
#include "gui/button.h"

#include "display/stage.h"
#include "display/text_field.h"

namespace qor {

Button::Button(std::function<void()> onClick) : clicked(std::move(onClick)) {
    handCursor = true;
    childrenPointerEnabled = false;
    enter.add(*this, &Button::onEnter);
    leave.add(*this, &Button::onLeave);
    press.add(*this, &Button::onPress);
    click.add(*this, &Button::onClick);
    removedFromStage.add(*this, &Button::onRemovedFromStage);
}

Button::Button(std::vector<ButtonImages> states, std::function<void()> onClick) : Button(std::move(onClick)) {
    m_states = std::move(states);
    // During construction no override of a derived class can be reached, as its members don't
    // exist yet.
    Button::refresh();
}

void Button::_setState(int index) {
    if (m_state == index) return;
    m_state = index;
    refresh();
}

void Button::refresh() {
    const ButtonImages& now = currentImages();
    // Pressed comes before hovered, and a picture without a name is passed over.
    if (m_down && !now.down.empty())
        setImage(now.down);
    else if (m_over && !now.over.empty())
        setImage(now.over);
    else
        setImage(now.normal);
}

void Button::setImage(const std::string& symbolName) {
    if (m_image && m_image->name == symbolName) return;
    m_image = makeSymbol(symbolName);
    add(*m_image, 0);
}

void Button::setFlag(bool& flag, bool to) {
    if (flag == to) return;
    flag = to;
    refresh();
}

void Button::onEnter(PointerEvent&) {
    setFlag(m_over, true);
    if (entered) entered();
}

// Listen to the stage, because the pointer may be released outside the button.
void Button::onPress(PointerEvent&) {
    stage()->release.addOnce(*this, &Button::onRelease);
    setFlag(m_down, true);
}

void Button::onClick(PointerEvent&) {
    // Done before the call, after which the button may no longer exist.
    if (m_resetsHoverOnClick) setFlag(m_over, false);
    const std::function<void()> call = clicked;  // copied, because the call may replace `clicked`
    if (call) call();
}

// A button taken away while hovered or pressed looks normal when it is shown again.
void Button::onRemovedFromStage() {
    setFlag(m_over, false);
    setFlag(m_down, false);
}

ClipButton::ClipButton(std::string_view drawing, std::string caption, std::function<void()> onClick)
    : Button(std::move(onClick)), m_clip(makeSymbol(drawing)), m_caption(std::move(caption)) {
    add(*m_clip);
    ClipButton::refresh();
}

void ClipButton::setText(std::string text) {
    m_caption = std::move(text);
    refresh();
}

void ClipButton::refresh() {
    pointerEnabled = _getState() == NORMAL;
    // Normal is frame 1, or 2 under the pointer; LOCKED is 1 and gives frame 3, SELECTED is 2 and
    // gives 4.
    m_clip->showFrame(_getState() == NORMAL ? isOver() ? 2 : 1 : _getState() + 2);
    // Each frame of m_clip can have its own text field, so set the caption again.
    if (auto* const info = dynamic_cast<TextField*>(m_clip->child("_info"))) info->setText(m_caption);
}

}  // namespace qor
