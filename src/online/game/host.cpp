#include "online/game/host.h"

#include <algorithm>
#include <random>

#include "display/settings.h"
#include "lockstep/peers.h"
#include "online/game/game_data.h"
#include "online/game/multiplayer.h"

namespace qor {
namespace {

// Milliseconds
constexpr int LONGEST_WAY_IN = 15000;
constexpr int ALIVE_PERIOD = 45000;
constexpr int COUNTDOWN = 1500;

template <class Request>
Request about(const GameModel& game) {
    Request request;
    request.LobbyGameID = game._gameId;
    return request;
}

}  // namespace

GameHost::GameHost(Multiplayer& all, std::shared_ptr<GameModel> game, const std::string& matchName)
    : GameMember(all, std::move(game)) {
    m_game->_matchName = matchName;
    CreateGameRequest request;
    request.MatchName = matchName;
    m_all.program.services._invoke(CREATE_GAME, std::move(request), *this, &GameHost::created);
}

void GameHost::detach() {
    GameMember::detach();
    unlist();
}

void GameHost::unlist() {
    if (std::exchange(m_isListed, false))
        m_all.program.services._tell(UNPUBLISH_GAME, about<UnpublishLobbyGameRequest>(*m_game));
}

void GameHost::created(const Answer<CreateGameResponse>& answer) {
    if (answer.end != End::done) return m_all._leaveGame();
    m_isListed = true;
    m_game->_gameId = answer.response->LobbyGameId;
    m_game->_hostName = name();
    m_game->_map = multiplayerMaps().front();
    m_game->_addPlayer({name(), static_cast<int>(SettingsMaster::_frameRate)});
    m_game->player(name())->_ready = true;
    await(LONGEST_WAY_IN, SERVER_AWAY, SERVER_AWAY_TEXT);
    enterRoom();
}

void GameHost::entered() {
    m_keepAlive = m_all.program.timers.interval(*this, ALIVE_PERIOD, [this] {
        m_all.program.services._tell(STILL_ALIVE, about<StillAliveRequest>(*m_game));
    });
    m_all.program.services._invoke(PUBLISH_GAME, about<PublishLobbyGameRequest>(*m_game), *this,
                                   &GameHost::published);
}

void GameHost::published(const Answer<PublishLobbyGameResponse>& answer) {
    answer.end == End::done ? enterSetUp() : m_all._leaveGame();
}

void GameHost::added(const std::string& client) {
    m_visitors.insert(client);
    send(client, GameMessage::GAME_DATA, amf::toBytes(amf::Value(hashOfGameData())));
}

void GameHost::removed(const std::string& client) {
    const auto isGone = [&](const auto& player) { return player->_gameProfileName == client; };
    if (std::erase_if(m_game->_players, isGone) == 0) return;
    playersChanged();
    tellLobby();
}

void GameHost::hear(const std::string& sender, const std::string& method, const amf::Bytes& payload) {
    PlayerItemVO* const player = m_game->player(sender);
    if (method == GameMessage::JOIN_GAME) {
        if (m_visitors.erase(sender)) letIn(sender, *amf::fromBytes<JoinGameStructure>(payload)->_profile);
    } else if (method == GameMessage::CHANGE_REQUEST && player && stage() == SET_UP) {
        const auto wished = amf::fromBytes<PlayerItemVO>(payload);
        if (wished->_gameProfileName == sender && m_game->_reflectChangedPlayerItem(*wished))
            playersChanged();
    } else if (method == GameMessage::REPORT_GAME_STATE && player && stage() == BATTLE) {
        if (stateOf(sender, payload) == StateItemVO::WAITING) prepared(sender);
    }
}

void GameHost::letIn(const std::string& client, const InitialProfileVO& profile) {
    if (profile._gameProfileName != client) return;
    if (stage() == BATTLE || !m_game->_addPlayer(profile)) {
        amf::Output reason;
        reason.writeText("game full");
        return send(client, GameMessage::JOIN_REJECT, reason.take());
    }
    playersChanged();
    tellLobby();
}

// From the start on, both see where they will fight.
void GameHost::_changeMap(const std::shared_ptr<const MapVO>& chosen) {
    const auto& maps = multiplayerMaps();  // the random one, if there is any, comes last
    const bool isDrawn = isStarting() && chosen->_id == RandomMap::ID;
    const auto map = isDrawn ? maps[std::random_device()() % (maps.size() - 1)] : chosen;
    if (map == m_game->_map) return;
    m_game->_map = map;
    tellGame();
    tellLobby();
}

// Nobody shall be thrown into another battle than the one that he sees.
void GameHost::playersChanged() {
    tellGame();
    if (!m_all.program.timers.clear(m_countdown)) return;
    m_isStarting = false;
    constexpr const char* WHY = "Countdown canceled because of changes in game settings.";
    notice(WHY, WHY);
}

void GameHost::tellState(StateItemVO::State state) {
    for (const auto& player : m_game->_players)
        if (const std::string& client = player->_gameProfileName; client != name())
            send(client, GameMessage::CHANGE_GAME_STATE, amf::toBytes(StateItemVO(client, state)));
}

void GameHost::tellGame() {
    sendToOthers(GameMessage::UPDATE_GAME, m_game->packed());
    m_all._gameChanged();
}

void GameHost::tellLobby() {
    UpdateLobbyGameRequest request;
    request.GameInfo = std::make_shared<LobbyGameItemVO>(m_game->_getLobbyGameItemVO());
    m_all.program.services._tell(UPDATE_GAME, std::move(request));
}

void GameHost::notice(const std::string& toHimself, const std::string& toOthers) {
    m_all._chatMessageRecieved("System", toHimself);
    _sendChatMessage(toOthers);
}

void GameHost::_startGame() {
    if (stage() != SET_UP || isStarting()) return;
    if (m_game->_players.size() < 2) return m_all._chatMessageRecieved("[system]", "You can't play alone");
    if (!std::ranges::all_of(m_game->_players, &PlayerItemVO::_ready))
        return notice("Not all ready.", "Make yourself ready please, I want to start the game.");

    m_isStarting = true;
    _changeMap(m_game->_map);
    constexpr const char* STARTING = "Starting the game";
    m_all._chatMessageRecieved(name(), STARTING);
    _sendChatMessage(STARTING);
    sendToOthers(GameMessage::COUNTDOWN_STARTED, {});
    m_countdown = m_all.program.timers.timeout(*this, COUNTDOWN, [this] { launch(); });
}

void GameHost::launch() {
    m_all.program.timers.clear(m_keepAlive);
    unlist();
    tellState(StateItemVO::PREPARE);
    prepareBattle();
}

void GameHost::_battleReady() {
    report(StateItemVO::WAITING);
    prepared(name());
}

void GameHost::prepared(const std::string& player) {
    if (!m_prepared.insert(player).second || m_prepared.size() < m_game->_players.size()) return;
    tellState(StateItemVO::START);
    reportStart();
}

std::unique_ptr<ISynchronizationModule> GameHost::_synchronizationModule() {
    std::vector<std::string> members;
    for (const auto& player : m_game->_players) members.push_back(player->_gameProfileName);
    return std::make_unique<HostSynchronizationModule>(*m_room, name(), members);
}

}  // namespace qor
