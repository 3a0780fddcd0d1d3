/*
 * Creates the online services and links them by signals: logging in joins the lobby's chat room,
 * `_loggingOff` leaves the current game and `_loggedOff` leaves the chat room. Network, chat and
 * tracker advance only when `poll` is called here. The chat status is derived anew whenever the
 * battle flag is set or multiplayer reports a change.
 */
#include "online/online.h"

#include "online/log_viewer.h"
#include "online/server_address.h"

namespace qor {

Online::Online(CookieModel& store, ProfileModel& profile, IAlerts& alerts, Timers& timers,
               AnalyticsTracker analytics)
    : network(storedServerAddress(store)),
      services(network, alerts),
      tracker(std::move(analytics)),
      account(services, tracker, profile, store),
      avatars(network, services),
      requests(services, store, timers),
      multiplayer({network, services, alerts, timers, profile, requests}),
      news(services, store),
      statistics(services),
      chat(storedServerAddress(store)),
      lobbyRoom(chat),
      m_profile(profile) {
    account._loggingOff.add(multiplayer, &Multiplayer::_leaveGame);
    account._loggedIn.add(*this, &Online::enterLobbyRoom);
    account._loggedOff.add(lobbyRoom, &JabberRoomModel::_leave);
    multiplayer._isInGameChanged.add(*this, &Online::updateChatStatus);
}

void Online::poll() {
    network.poll();
    chat.poll();
    tracker.poll();
}

void Online::_setInBattle(bool inBattle) {
    m_isInBattle = inBattle;
    account._setInBattle(inBattle);
    updateChatStatus();
}

void Online::updateChatStatus() {
    // The battle is tested first, so a player who fights within a multiplayer game appears as
    // IN_BATTLE, not as HOSTING_GAME.
    chat._setStatus(m_isInBattle ? IN_BATTLE : multiplayer._isInGame() ? HOSTING_GAME : AVAILABLE);
}

void Online::enterLobbyRoom() {
    SOSLoggingTarget::_setId(m_profile._profileName);
    lobbyRoom._join(m_profile._profileName, services._ticket());
}

}  // namespace qor
