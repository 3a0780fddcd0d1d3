/*
 * Keeps a button's caption in step with the number of people in a chat room, and lights its hover
 * image briefly when a message arrives. Both follow the room's signals.
 */
#include "menu/community/chat_badge.h"

#include <fmt/format.h>

#include "display/tween.h"

namespace qor {
namespace {

constexpr int WIDTH = 170, HEIGHT = 30;
constexpr int BLINK_FRAMES = 14;

}  // namespace

JabberBadgeView::JabberBadgeView(JabberRoomModel& room, std::function<void()> onClick)
    : CustomButton("", WIDTH, HEIGHT, std::move(onClick)), m_room(room) {
    room._occupantsChanged.add(*this, &JabberBadgeView::showPlayers);
    room._groupMessage.add(*this, &JabberBadgeView::blink);
    // The caption starts empty, so it is filled here without waiting for a change.
    showPlayers();
}

void JabberBadgeView::_changeVisible(bool shown) {
    // Two screens that hide the badge make this 2. When the first one leaves it drops to 1, and
    // the badge stays hidden.
    m_hidden += shown ? -1 : 1;
    visible = m_hidden <= 0;
}

void JabberBadgeView::showPlayers() {
    const size_t players = m_room._roomOccupants().size();
    setText(players > 0 ? fmt::format("chat online ({})", players) : "chat offline");
}

void JabberBadgeView::blink(const GroupMessageVO&) {
    m_hoverImage.alpha = 1;
    tween(m_hoverImage, BLINK_FRAMES, {{&DisplayObject::alpha, 0}});
}

}  // namespace qor
