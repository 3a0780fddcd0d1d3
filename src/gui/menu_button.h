#pragma once

#include "gui/button.h"
#include "gui/texts.h"

namespace qor {

// The sizes of buttons with a caption.
struct MenuButtonStyle {
    std::vector<ButtonImages> states;
    double textSize;
    Point textAt;
};
extern const MenuButtonStyle SMALL_BUTTON, MEDIUM_BUTTON, LARGE_BUTTON, MAIN_MENU_BUTTON;

// A button with a caption, as menus and pop-ups have it. The picture under the pointer fades in and out.
class MenuButton : public Button {
public:
    MenuButton(const MenuButtonStyle& style, std::string_view caption, std::function<void()> onClick = {});

    void setText(std::string_view text) { m_caption.setText(text); }
    // It only looks so: whoever owns it knows what a click means then.
    void _enabled() { _setState(0); }
    void _disabled() { _setState(1); }

protected:
    void refresh() override;

private:
    ShadowText m_caption;
    Own<Clip> m_glow;  // the picture under the pointer
    bool m_glows = false;
};

// A flat button in plain colours, as tabs are.
class CustomButton : public Button {
public:
    enum Style { STYLE_NORMAL, STYLE_SELECTED, STYLE_DISABLED };

    CustomButton(std::string_view caption, int width, int height, std::function<void()> onClick = {});

    void setText(std::string_view text);

protected:
    void refresh() override;

    FilledRectangle m_ground, m_glow;
    TextField m_caption;
};

}  // namespace qor
