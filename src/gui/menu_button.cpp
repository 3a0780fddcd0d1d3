#include "gui/menu_button.h"

#include "display/tween.h"

namespace qor {
namespace {

constexpr int FADE = 7;  // frames

struct Colors {
    uint32_t text, shadow;
};
constexpr Colors OVER{0xFFFFFF, 0x282449}, OUT{0x9AAAE6, 0x172449}, DISABLED{0xCCCCCC, 0x333333};

}  // namespace

const MenuButtonStyle SMALL_BUTTON{{{"SmallButton_Normal", "SmallButton_Over"}}, 25, {30, 15}};
const MenuButtonStyle MEDIUM_BUTTON{
    {{"MediumButton_Normal", "MediumButton_Over"}, {"MediumButton_Disabled"}}, 25, {30, 15}};
const MenuButtonStyle LARGE_BUTTON{
    {{"LargeButton_Normal", "LargeButton_Over"}, {"LargeButton_Disabled"}}, 25, {30, 15}};
const MenuButtonStyle MAIN_MENU_BUTTON{{{"MainMenu_Button_Normal", "MainMenu_Button_Over"}}, 25, {30, 27}};

MenuButton::MenuButton(const MenuButtonStyle& style, std::string_view caption, std::function<void()> onClick)
    : Button(style.states, std::move(onClick)), m_caption(style.textSize) {
    m_caption.setText(caption);
    m_caption.x = style.textAt.x;
    m_caption.y = style.textAt.y;
    add(m_caption);
    MenuButton::refresh();
}

void MenuButton::refresh() {
    show(look().normal);
    const bool glows = isOver() && !look().over.empty();
    if (glows != m_glows) {
        m_glows = glows;
        if (glows) {
            m_glow = symbol(look().over);
            m_glow->alpha = 0;
            add(*m_glow, 1);
        }
        tween(*m_glow, FADE, {{&DisplayObject::alpha, glows ? 1 : 0}});
    }
    const Colors& colors = _getState() > 0 ? DISABLED : isOver() ? OVER : OUT;
    m_caption.setColors(colors.text, colors.shadow);
}

}  // namespace qor
