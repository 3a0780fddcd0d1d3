#pragma once

#include <functional>

#include "gui/menu_button.h"
#include "messages/battle_end.h"

namespace qor {

// Tells the player that the opponent has left, or that their own connection is lost.
class ConnectionNotice : public Container {
public:
    ConnectionNotice(Ending ending, std::function<void()> confirmed);

    void onKey(KeyEvent& event);

private:
    MenuButton m_ok;
};

}  // namespace qor
