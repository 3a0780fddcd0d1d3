#include "gui/button.h"

#include "display/stage.h"

namespace qor {

Button::Button(std::vector<ButtonLook> states, std::function<void()> onClick)
    : clicked(std::move(onClick)), m_states(std::move(states)) {
    handCursor = true;
    childrenTakePointer = false;
    enter.add(*this, &Button::onEnter);
    leave.add(*this, &Button::onLeave);
    press.add(*this, &Button::onPress);
    click.add(*this, &Button::onClick);
    left.add(*this, &Button::onLeft);
    Button::refresh();
}

void Button::_setState(int index) {
    if (m_state == index) return;
    m_state = index;
    refresh();
}

void Button::refresh() {
    const ButtonLook& now = look();
    if (m_down && !now.down.empty())
        show(now.down);
    else if (m_over && !now.over.empty())
        show(now.over);
    else
        show(now.normal);
}

void Button::show(const std::string& picture) {
    if (m_picture && m_picture->name == picture) return;
    m_picture = symbol(picture);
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
    const std::function<void()> call = clicked;  // which may replace it
    if (call) call();
}

void Button::onLeft() {
    change(m_over, false);
    change(m_down, false);
}

}  // namespace qor
