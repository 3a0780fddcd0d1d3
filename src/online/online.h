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

// All that the program has to do with the game's server, for the whole run. Battles against the computer need
// nothing of it.
struct Online : Listener {
    Online(CookieModel& store, ProfileModel& profile, IAlerts& alerts, Timers& timers,
           AnalyticsTracker tracker = AnalyticsTracker());
    void poll();                       // once a frame: all that comes from outside arrives in here
    void _setInBattle(bool inBattle);  // against whomever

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
    void showActivity();

    const ProfileModel& m_profile;
    bool m_isInBattle = false;
};

}  // namespace qor
