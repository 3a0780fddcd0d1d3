#pragma once

#include "gui/button.h"
#include "gui/texts.h"

namespace qor {

struct MenuButtonStyle {
    std::vector<ButtonImages> states;
    double textSize;
    Point textAt;
};
extern const MenuButtonStyle SMALL_BUTTON, MEDIUM_BUTTON, LARGE_BUTTON, MAIN_MENU_BUTTON;

// A button with a caption. Its hover picture fades in and out.
class MenuButton : public Button {
public:
    MenuButton(const MenuButtonStyle& style, std::string_view caption, std::function<void()> onClick = {});

    void setText(std::string_view text) { m_caption.setText(text); }
    // These functions only change the picture. A disabled button still calls `clicked`.
    void _enabled() { _setState(0); }
    void _disabled() { _setState(1); }

protected:
    void refresh() override;

private:
    ShadowText m_caption;
    Own<Clip> m_hoverImage;  // null until it is first shown
    bool m_isHoverImageShown = false;
};

// A flat button without pictures, for example for tabs.
class CustomButton : public Button {
public:
    enum Style { STYLE_NORMAL, STYLE_SELECTED, STYLE_DISABLED };

    CustomButton(std::string_view caption, int width, int height, std::function<void()> onClick = {});

    void setText(std::string_view text);

protected:
    void refresh() override;

    FilledRectangle m_background, m_hoverImage;
    TextField m_caption;
};

}  // namespace qor
