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
    removedFromStage.add(*this, &Button::onLeft);
}

Button::Button(std::vector<ButtonImages> states, std::function<void()> onClick) : Button(std::move(onClick)) {
    m_states = std::move(states);
    Button::refresh();
}

void Button::_setState(int index) {
    if (m_state == index) return;
    m_state = index;
    refresh();
}

void Button::refresh() {
    const ButtonImages& now = look();
    if (m_down && !now.down.empty())
        show(now.down);
    else if (m_over && !now.over.empty())
        show(now.over);
    else
        show(now.normal);
}

void Button::show(const std::string& picture) {
    if (m_picture && m_picture->name == picture) return;
    m_picture = makeSymbol(picture);
    add(*m_picture, 0);
}

void Button::change(bool& flag, bool to) {
    if (flag == to) return;
    flag = to;
    refresh();
}

void Button::onEnter(PointerEvent&) {
    change(m_over, true);
    if (entered) entered();
}

// The release may come anywhere.
void Button::onPress(PointerEvent&) {
    stage()->release.addOnce(*this, &Button::onRelease);
    change(m_down, true);
}

void Button::onClick(PointerEvent&) {
    if (m_clickDims) change(m_over, false);
    const std::function<void()> call = clicked;  // which may replace it
    if (call) call();
}

void Button::onLeft() {
    change(m_over, false);
    change(m_down, false);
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
    m_clip->showFrame(_getState() == NORMAL ? isOver() ? 2 : 1 : _getState() + 2);
    // Each frame may have a text of its own.
    if (auto* const info = dynamic_cast<TextField*>(m_clip->child("_info"))) info->setText(m_caption);
}

}  // namespace qor
