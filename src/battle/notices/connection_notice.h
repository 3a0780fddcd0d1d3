#pragma once

#include <functional>

#include "gui/menu_button.h"
#include "messages/battle_end.h"

namespace qor {

// Between two people: tells over everything else that the other has left, or that the own line is down.
class ConnectionNotice : public Container {
public:
    ConnectionNotice(Ending ending, std::function<void()> read);

    void onKey(KeyEvent& event);

private:
    Box m_dimmer;
    Own<Clip> m_ground;
    TextField m_title{DISPLAY_FONT, 20, 0xFF0000}, m_message{DISPLAY_FONT, 16, 0xFFFFFF};
    MenuButton m_ok;
};

}  // namespace qor
