#pragma once

#include "gui/menu_button.h"

namespace qor {

// A button of the toolbar. Shows a cross while its panel is open.
class BarButton : public CustomButton {
public:
    static constexpr int HEIGHT = 35;

    explicit BarButton(std::string_view caption, std::function<void()> onClick = {});

    void _setNotifications(int count);  // the number of unread messages; 0 hides it
    void _setTwinkle(bool on);          // shows a pulsing line for unread news

protected:
    void refresh() override;

private:
    Own<Clip> m_cross;
    TextField m_notifications{DISPLAY_FONT, 10, 0xE3261C};
    FilledRectangle m_pulse;
};

}  // namespace qor
