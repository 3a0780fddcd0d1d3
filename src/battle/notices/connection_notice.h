#pragma once

#include <functional>

#include "gui/menu_button.h"

namespace qor {

// Between two people: tells over everything else that the other has left, or that the own line is down. The
// battle halts, and ends with the player's answer.
class ConnectionNotice : public Container {
public:
    ConnectionNotice(std::function<void()> halt, std::function<void(bool won)> end);

    void _opponentLeft();
    void _connectionLost();  // weighs more

private:
    void show(bool won, std::string_view title, std::string_view message);
    void onOk();

    const std::function<void()> m_halt;
    const std::function<void(bool)> m_end;
    bool m_won = false, m_ended = false;

    Box m_dimmer;
    Own<Clip> m_ground;
    TextField m_title{DISPLAY_FONT, 20, 0xFF0000}, m_message{DISPLAY_FONT, 16, 0xFFFFFF};
    MenuButton m_ok;
};

}  // namespace qor
