#include "gui/menu_button.h"

#include "display/tween.h"

namespace qor {
namespace {

constexpr int FADE = 7;  // frames

struct Colors {
    uint32_t text, shadow;
};
constexpr Colors OVER{0xFFFFFF, 0x282449}, OUT{0xC8D4FF, 0x172449}, DISABLED{0xCCCCCC, 0x333333};

void fade(DisplayObject& glow, bool in) { tween(glow, FADE, {{&DisplayObject::alpha, in ? 1 : 0}}); }

}  // namespace

const MenuButtonStyle SMALL_BUTTON{
    {{"SmallButton_Normal", "SmallButton_Over", "SmallButton_Down"}}, 25, {30, 15}};
const MenuButtonStyle MEDIUM_BUTTON{
    {{"MediumButton_Normal", "MediumButton_Over", "MediumButton_Down"}, {"MediumButton_Disabled"}},
    25,
    {30, 15}};
const MenuButtonStyle LARGE_BUTTON{
    {{"LargeButton_Normal", "LargeButton_Over", "LargeButton_Down"}, {"LargeButton_Disabled"}}, 25, {30, 15}};
const MenuButtonStyle MAIN_MENU_BUTTON{
    {{"MainMenu_Button_Normal", "MainMenu_Button_Over", "MainMenu_Button_Down"}}, 25, {30, 27}};

MenuButton::MenuButton(const MenuButtonStyle& style, std::string_view caption, std::function<void()> onClick)
    : Button(style.states, std::move(onClick)), m_caption(style.textSize) {
    m_clickDims = true;
    m_caption.setText(caption);
    m_caption.x = style.textAt.x;
    m_caption.y = style.textAt.y;
    add(m_caption);
    MenuButton::refresh();
}

void MenuButton::refresh() {
    const bool sunk = isDown() && !look().down.empty(), glows = isOver() && !sunk;
    show(sunk ? look().down : look().normal);
    if (look().over.empty()) {
        m_glow.reset();
        m_glows = false;
    } else if (m_glows != glows) {
        m_glows = glows;
        if (m_glows) {
            m_glow = makeSymbol(look().over);
            m_glow->alpha = 0;
            add(*m_glow, 1);
        }
        fade(*m_glow, m_glows);
    }
    const Colors& colors = _getState() > 0 ? DISABLED : isOver() ? OVER : OUT;
    m_caption.setColors(colors.text, colors.shadow);
}

CustomButton::CustomButton(std::string_view caption, int width, int height, std::function<void()> onClick)
    : Button(std::move(onClick)),
      m_ground(width, height, 0),
      m_glow(width, height, 0xFF22273C),
      m_caption(DISPLAY_FONT, 14) {
    m_clickDims = true;
    m_glow.alpha = 0;
    add(m_ground);
    add(m_glow);
    add(m_caption);
    setText(caption);
    CustomButton::refresh();
}

void CustomButton::setText(std::string_view text) {
    m_caption.setText(text);
    m_caption.x = std::trunc((m_ground.width() - m_caption.width()) / 2);
    m_caption.y = std::trunc((m_ground.height() - m_caption.height()) / 2);
}

void CustomButton::refresh() {
    const bool isDisabled = _getState() == STYLE_DISABLED;
    m_ground.color = _getState() == STYLE_SELECTED ? 0xFF3A4366 : 0xFF171422;
    alpha = isDisabled ? 0.7 : 1;
    fade(m_glow, isOver() && _getState() == STYLE_NORMAL);
    m_caption.setColor(isOver() ? 0xFFFFFF : isDisabled ? 0x999999 : 0xDBD9DE);
}

}  // namespace qor
