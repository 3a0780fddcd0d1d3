#pragma once

#include "gui/menu_button.h"

namespace qor {

// A button of the bar. While what it has opened is open, a cross on it says that it closes that again.
class BarButton : public CustomButton {
public:
    static constexpr int HEIGHT = 35;

    explicit BarButton(std::string_view caption, std::function<void()> onClick = {});

    void _setNotifications(int count);  // what is new behind it, as a number
    void _setTwinkle(bool on);          // or as a pulse

protected:
    void refresh() override;

private:
    Own<Clip> m_cross;
    TextField m_notifications{DISPLAY_FONT, 10, 0xE3261C};
    FilledRectangle m_pulse;
};

}  // namespace qor
