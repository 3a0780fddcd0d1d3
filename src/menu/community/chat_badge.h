#pragma once

#include "gui/menu_button.h"
#include "online/chat.h"

namespace qor {

// Says how many are in the lobby's chat, and blinks when somebody says something. No screen has it yet.
class JabberBadgeView : public CustomButton {
public:
    JabberBadgeView(JabberRoomModel& room, std::function<void()> onClick);

    // Each screen that has no place for it hides it, and shows it again when it goes.
    void _changeVisible(bool shown);

private:
    void showPlayers();
    void blink(const GroupMessageVO&);

    const JabberRoomModel& m_room;
    int m_hidden = 0;  // by so many screens
};

}  // namespace qor
