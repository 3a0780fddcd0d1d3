#pragma once

#include "gui/menu_button.h"
#include "online/chat.h"

namespace qor {

// Shows how many players are in the lobby's chat, and blinks at each message. Not used yet.
class JabberBadgeView : public CustomButton {
public:
    JabberBadgeView(JabberRoomModel& room, std::function<void()> onClick);

    // Each screen without room for the badge hides it, and shows it again when the screen closes.
    void _changeVisible(bool shown);

private:
    void showPlayers();
    void blink(const GroupMessageVO&);

    const JabberRoomModel& m_room;
    int m_hidden = 0;  // number of screens that hide the badge
};

}  // namespace qor
