#pragma once

#include "online/account.h"
#include "online/analytics_tracker.h"
#include "online/avatars.h"
#include "online/chat.h"
#include "online/game/multiplayer.h"
#include "online/news.h"
#include "online/requests_queue.h"
#include "online/statistics.h"

namespace qor {

// All services of the game's server. Battles against the computer work without them.
struct Online : Listener {
    Online(CookieModel& store, ProfileModel& profile, IAlerts& alerts, Timers& timers,
           AnalyticsTracker tracker = AnalyticsTracker());
    void poll();                       // call once a frame
    void _setInBattle(bool inBattle);  // call when any battle begins or ends

    Network network;
    WebServices services;
    AnalyticsTracker tracker;
    Account account;
    AvatarCacheModel avatars;
    RequestsQueueModel requests;
    Multiplayer multiplayer;
    NewsModel news;
    ProfileStatisticsModel statistics;
    JabberServerProxy chat;
    JabberRoomModel lobbyRoom;

private:
    void enterLobbyRoom();
    void updateChatStatus();

    const ProfileModel& m_profile;
    bool m_isInBattle = false;
};

}  // namespace qor
