#pragma once

#include "online/account.h"
#include "online/avatars.h"
#include "online/game/multiplayer.h"
#include "online/requests_queue.h"

namespace qor {

// All that the program has to do with the game's server, for the whole run. Battles against the computer need
// nothing of it.
struct Online {
    Online(CookieModel& store, ProfileModel& profile, IAlerts& alerts, Timers& timers);

    Network network;
    WebServices services;
    Account account;
    AvatarCacheModel avatars;
    RequestsQueueModel requests;
    Multiplayer multiplayer;
};

}  // namespace qor
