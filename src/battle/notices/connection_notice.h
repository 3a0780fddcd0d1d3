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
    MenuButton m_ok;
};

}  // namespace qor
