#include "gui/menu_button.h"

#include "display/tween.h"

namespace qor {
namespace {

constexpr int FADE_FRAMES = 7;

struct Colors {
    uint32_t text, shadow;
};
constexpr Colors OVER{0xFFFFFF, 0x282449}, OUT{0xC8D4FF, 0x172449}, DISABLED{0xCCCCCC, 0x333333};

void fade(DisplayObject& hoverImage, bool in) {
    tween(hoverImage, FADE_FRAMES, {{&DisplayObject::alpha, in ? 1 : 0}});
}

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
    m_resetsHoverOnClick = true;
    m_caption.setText(caption);
    m_caption.x = style.textAt.x;
    m_caption.y = style.textAt.y;
    add(m_caption);
    MenuButton::refresh();
}

void MenuButton::refresh() {
    const bool showsDown = isDown() && !currentImages().down.empty(),
               showsHoverImage = isOver() && !showsDown;
    setImage(showsDown ? currentImages().down : currentImages().normal);
    if (currentImages().over.empty()) {
        m_hoverImage.reset();
        m_isHoverImageShown = false;
    } else if (m_isHoverImageShown != showsHoverImage) {
        m_isHoverImageShown = showsHoverImage;
        if (m_isHoverImageShown) {
            m_hoverImage = makeSymbol(currentImages().over);
            m_hoverImage->alpha = 0;
            add(*m_hoverImage, 1);
        }
        fade(*m_hoverImage, m_isHoverImageShown);
    }
    const Colors& colors = _getState() > 0 ? DISABLED : isOver() ? OVER : OUT;
    m_caption.setColors(colors.text, colors.shadow);
}

CustomButton::CustomButton(std::string_view caption, int width, int height, std::function<void()> onClick)
    : Button(std::move(onClick)),
      m_background(width, height, 0),
      m_hoverImage(width, height, 0xFF22273C),
      m_caption(DISPLAY_FONT, 14) {
    m_resetsHoverOnClick = true;
    m_hoverImage.alpha = 0;
    add(m_background);
    add(m_hoverImage);
    add(m_caption);
    setText(caption);
    CustomButton::refresh();
}

void CustomButton::setText(std::string_view text) {
    m_caption.setText(text);
    m_caption.x = std::trunc((m_background.width() - m_caption.width()) / 2);
    m_caption.y = std::trunc((m_background.height() - m_caption.height()) / 2);
}

void CustomButton::refresh() {
    const bool isDisabled = _getState() == STYLE_DISABLED;
    m_background.color = _getState() == STYLE_SELECTED ? 0xFF3A4366 : 0xFF171422;
    alpha = isDisabled ? 0.7 : 1;
    fade(m_hoverImage, isOver() && _getState() == STYLE_NORMAL);
    m_caption.setColor(isOver() ? 0xFFFFFF : isDisabled ? 0x999999 : 0xDBD9DE);
}

}  // namespace qor
