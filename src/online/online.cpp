#include "online/online.h"

#include "store/server.h"

namespace qor {

Online::Online(CookieModel& store, ProfileModel& profile, IAlerts& alerts, Timers& timers)
    : network(serversAddress(store)),
      services(network, alerts),
      account(services, profile, store),
      avatars(network, services),
      requests(services, store, timers),
      multiplayer({network, services, alerts, timers, profile, requests}) {
    account._loggingOff.add(multiplayer, &Multiplayer::_leaveGame);
}

}  // namespace qor
