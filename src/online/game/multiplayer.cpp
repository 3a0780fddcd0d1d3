/*
 * Connects the user interface with the lobby and with the player's current game. Entering a game
 * creates a fresh GameModel and a GameHost or GameJoiner that shares it; the player's actions are
 * then forwarded to that member, and progress comes back as signals. The model outlives the
 * member, so the last game can still be read after leaving it.
 */
#include "online/game/multiplayer.h"

#include "online/game/host.h"
#include "online/game/joiner.h"
#include "online/game/reports.h"

namespace qor {

Multiplayer::Multiplayer(const Context& parts) : context(parts) { registerGameAliases(); }

// Automatic refreshes tell the player only once that the server is unavailable.
void Multiplayer::_refreshLobby(RefreshCause cause) {
    // This is a copy, so hiding the errors affects only this request. A success clears the flag,
    // and the next failure is shown again.
    auto service = GET_LOBBY_GAMES;
    if (cause == byTimer && m_isLobbyUnavailable) service.shownErrors = ShownErrors::none;
    context.services._invoke(service, {}, *this, &Multiplayer::lobbyReceived);
}

void Multiplayer::lobbyReceived(const ServiceResult<GetLobbyGamesResponse>& result) {
    m_isLobbyUnavailable = result.code != ResultCode::success;
    if (m_isLobbyUnavailable) return _lobbyGamesFault();
    m_lobbyGames = result.response->Items;
    // Drop games whose map this program doesn't know, so that every listed game has a map that can
    // be looked up.
    std::erase_if(m_lobbyGames, [](const auto& game) { return !_getMapVOById(game->MapId); });
    _lobbyGamesChanged();
}

template <class Member, class Argument>
void Multiplayer::enter(const Argument& argument) {
    // Leave the old game while m_game still belongs to it. A new model is then created instead of
    // clearing the old one, which others may still share.
    _leaveGame();
    m_game = std::make_shared<GameModel>();
    m_member = make<Member>(*this, m_game, argument);
    _isInGameChanged();
    // The matching false comes from enterSetUp(), or from _leaveGame() if the attempt ends while
    // still entering.
    _processing(true);
}

void Multiplayer::_createGame(const std::string& matchName) { enter<GameHost>(matchName); }
void Multiplayer::_joinGame(const LobbyGameItemVO& chosen) { enter<GameJoiner>(chosen); }

void Multiplayer::_leaveGame() {
    if (!m_member) return;
    // Read the stage before the member is released. The member is cleared before the signals are
    // emitted, so handlers see that the player is in no game, and a nested call returns at once.
    // Leaving a battle emits only _isInGameChanged.
    const GameMember::Stage stage = m_member->stage();
    m_member = nullptr;
    _isInGameChanged();
    if (stage == GameMember::ENTERING) _processing(false);
    if (stage == GameMember::SET_UP) _setUpLeft();
}

bool Multiplayer::_isHost() const { return m_member && m_member->name() == m_game->_hostName; }

void Multiplayer::_changeMap(const std::shared_ptr<const MapVO>& map) {
    if (m_member) m_member->_changeMap(map);
}
void Multiplayer::_startGame() {
    if (m_member) m_member->_startGame();
}
void Multiplayer::_makeReady() {
    if (m_member) m_member->_makeReady();
}
void Multiplayer::_sendChatMessage(const std::string& text) {
    if (m_member) m_member->_sendChatMessage(text);
}
void Multiplayer::_battleReady() {
    if (m_member) m_member->_battleReady();
}

// Unlike the forwarding methods above, this one requires a current member.
std::unique_ptr<ISynchronizationModule> Multiplayer::_synchronizationModule() {
    return m_member->_synchronizationModule();
}

void Multiplayer::_sendStats(const std::vector<BattleRecordFromCounter>& records) {
    // Works after leaving as well, because m_game is kept until the next game is entered.
    context.reports._offer(reportOfEnd(*m_game, records));
}

void Multiplayer::_reportUser(const std::string& name) {
    ReportUserRequest request;
    request.ReportedUserName = name;
    request.Reason = "avatarAbuse";
    context.services._tell(REPORT_USER, std::move(request));
}

}  // namespace qor
