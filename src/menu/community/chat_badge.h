#pragma once

#include "gui/menu_button.h"
#include "online/chat.h"

namespace qor {

// Shows how many players are in the lobby's chat, and blinks at each message. Not used yet.
class JabberBadgeView : public CustomButton {
public:
    JabberBadgeView(JabberRoomModel& room, std::function<void()> onClick);

    // Several screens can hide the badge. It appears again when each of them has called this with `true`.
    void _changeVisible(bool shown);

private:
    void showPlayers();
    void blink(const GroupMessageVO&);

    const JabberRoomModel& m_room;
    int m_hidden = 0;  // number of open screens that hide this badge
};

}  // namespace qor
