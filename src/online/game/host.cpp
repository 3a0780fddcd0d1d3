/*
 * Runs the host's side of a multiplayer game, from its creation on the server to the start of the
 * battle. The constructor, created(), entered() and published() form a chain in which each step
 * waits for the one before, and set-up begins after the last. From then on the host's GameModel is
 * the one that counts: requests from clients are checked and applied to it, and the whole model is
 * sent out again. _startGame() begins a countdown that a change of players cancels. After it,
 * everybody loads the battle, which starts once each player has reported to be waiting.
 */
#include "online/game/host.h"

#include <algorithm>
#include <random>

#include "display/settings.h"
#include "lockstep/peers.h"
#include "online/game/game_data.h"
#include "online/game/multiplayer.h"

namespace qor {
namespace {

// Times in milliseconds:
constexpr int CREATE_TIMEOUT = 15000;
constexpr int KEEP_ALIVE_INTERVAL = 45000;
// Joiners give up 15000 ms after they hear of the countdown, so this must stay well below that.
constexpr int COUNTDOWN = 1500;

// Works for any request with a LobbyGameID. The id is only known once created() has stored it.
template <class Request>
Request requestAbout(const GameModel& game) {
    Request request;
    request.LobbyGameID = game._gameId;
    return request;
}

}  // namespace

GameHost::GameHost(Multiplayer& multiplayer, std::shared_ptr<GameModel> game, const std::string& matchName)
    : GameMember(multiplayer, std::move(game)) {
    m_game->_matchName = matchName;
    CreateGameRequest request;
    request.MatchName = matchName;
    m_multiplayer.context.services._invoke(CREATE_GAME, std::move(request), *this, &GameHost::created);
}

void GameHost::detach() {
    GameMember::detach();
    unlist();
}

// Both startLoading() and detach() call this. Clearing the flag in the same step means that the
// server is told once, and not at all if the game was never created.
void GameHost::unlist() {
    if (std::exchange(m_isListed, false))
        m_multiplayer.context.services._tell(UNPUBLISH_GAME,
                                             requestAbout<UnpublishLobbyGameRequest>(*m_game));
}

void GameHost::created(const ServiceResult<CreateGameResponse>& result) {
    if (result.code != ResultCode::success) return m_multiplayer._leaveGame();
    // Set before the game is published, so that detach() also withdraws a game whose publication
    // fails.
    m_isListed = true;
    m_game->_gameId = result.response->LobbyGameId;
    m_game->_hostName = name();
    m_game->_map = multiplayerMaps().front();
    m_game->_addPlayer({name(), static_cast<int>(SettingsMaster::_frameRate)});
    // _startGame() requires every player to be ready, and the host has no separate step for
    // agreeing.
    m_game->player(name())->_ready = true;
    startTimeout(CREATE_TIMEOUT, SERVER_AWAY, SERVER_AWAY_TEXT);
    enterRoom();
}

void GameHost::entered() {
    m_keepAlive = m_multiplayer.context.timers.interval(*this, KEEP_ALIVE_INTERVAL, [this] {
        m_multiplayer.context.services._tell(STILL_ALIVE, requestAbout<StillAliveRequest>(*m_game));
    });
    m_multiplayer.context.services._invoke(PUBLISH_GAME, requestAbout<PublishLobbyGameRequest>(*m_game),
                                           *this, &GameHost::published);
}

void GameHost::published(const ServiceResult<PublishLobbyGameResponse>& result) {
    result.code == ResultCode::success ? enterSetUp() : m_multiplayer._leaveGame();
}

// Being in the room doesn't make a client a player yet. It compares the hash with its own and then
// either asks to join or leaves.
void GameHost::added(const std::string& client) {
    m_mayJoin.insert(client);
    send(client, GameMessage::GAME_DATA, amf::toBytes(amf::Value(hashOfGameData())));
}

void GameHost::removed(const std::string& client) {
    const auto hasLeft = [&](const auto& player) { return player->_gameProfileName == client; };
    // A client who never became a player changes nothing, so the others needn't hear of it.
    if (std::erase_if(m_game->_players, hasLeft) == 0) return;
    playersChanged();
    updateLobby();
}

void GameHost::received(const std::string& sender, const std::string& method, const amf::Bytes& payload) {
    // Null for a room member who isn't a player, whose change requests and state reports are then
    // ignored.
    PlayerItemVO* const player = m_game->player(sender);
    if (method == GameMessage::JOIN_GAME) {
        // Erasing the name lets a client ask once for each time it enters the room. Repeated
        // requests are dropped.
        if (m_mayJoin.erase(sender)) addPlayer(sender, *amf::fromBytes<JoinGameStructure>(payload)->_profile);
    } else if (method == GameMessage::CHANGE_REQUEST && player && stage() == SET_UP) {
        const auto wished = amf::fromBytes<PlayerItemVO>(payload);
        // Clients may only change their own entry, so the name inside the message must be the
        // sender's.
        if (wished->_gameProfileName == sender && m_game->_reflectChangedPlayerItem(*wished))
            playersChanged();
    } else if (method == GameMessage::REPORT_GAME_STATE && player && stage() == BATTLE) {
        if (readState(sender, payload) == StateItemVO::WAITING) prepared(sender);
    }
}

void GameHost::addPlayer(const std::string& client, const InitialProfileVO& profile) {
    if (profile._gameProfileName != client) return;
    if (stage() == BATTLE || !m_game->_addPlayer(profile)) {
        amf::Output reason;
        // GameJoiner doesn't read this text. It shows a message of its own.
        reason.writeText("game full");
        return send(client, GameMessage::JOIN_REJECT, reason.take());
    }
    playersChanged();
    updateLobby();
}

// During the countdown, replaces RandomMap by one of the other maps.
void GameHost::_changeMap(const std::shared_ptr<const MapVO>& chosen) {
    const auto& maps = multiplayerMaps();  // RandomMap can only be the last map
    const bool isRandom = isStarting() && chosen->_id == RandomMap::ID;
    // With five maps, the remainder is 0 to 3, which leaves out RandomMap at index 4.
    const auto map = isRandom ? maps[std::random_device()() % (maps.size() - 1)] : chosen;
    // Ends here when _startGame() passes the current map and it isn't RandomMap, so nothing is
    // sent twice.
    if (map == m_game->_map) return;
    m_game->_map = map;
    sendGame();
    updateLobby();
}

// Stops the countdown, because the other player hasn't agreed to the change.
void GameHost::playersChanged() {
    // Joiners end their own countdown when they receive a game whose map hasn't changed, so this
    // message also cancels theirs.
    sendGame();
    if (!m_multiplayer.context.timers.clear(m_countdown)) return;
    m_isStarting = false;
    constexpr const char* TEXT = "Countdown canceled because of changes in game settings.";
    notify(TEXT, TEXT);
}

void GameHost::sendState(StateItemVO::State state) {
    for (const auto& player : m_game->_players)
        if (const std::string& client = player->_gameProfileName; client != name())
            send(client, GameMessage::CHANGE_GAME_STATE, amf::toBytes(StateItemVO(client, state)));
}

void GameHost::sendGame() {
    sendToOthers(GameMessage::UPDATE_GAME, m_game->packed());
    m_multiplayer._gameChanged();
}

void GameHost::updateLobby() {
    UpdateLobbyGameRequest request;
    request.GameInfo = std::make_shared<LobbyGameItemVO>(m_game->_getLobbyGameItemVO());
    m_multiplayer.context.services._tell(UPDATE_GAME, std::move(request));
}

void GameHost::notify(const std::string& ownText, const std::string& othersText) {
    m_multiplayer._chatMessageRecieved("System", ownText);
    _sendChatMessage(othersText);
}

void GameHost::_startGame() {
    if (stage() != SET_UP || isStarting()) return;
    if (m_game->_players.size() < 2)
        return m_multiplayer._chatMessageRecieved("[system]", "You can't play alone");
    if (!std::ranges::all_of(m_game->_players, &PlayerItemVO::_ready))
        return notify("Not all ready.", "Make yourself ready please, I want to start the game.");

    // Must be set before the call of _changeMap(), which replaces RandomMap only while the game is
    // starting. The final map thus reaches the others before the countdown message.
    m_isStarting = true;
    _changeMap(m_game->_map);
    constexpr const char* STARTING = "Starting the game";
    m_multiplayer._chatMessageRecieved(name(), STARTING);
    _sendChatMessage(STARTING);
    sendToOthers(GameMessage::COUNTDOWN_STARTED, {});
    m_countdown = m_multiplayer.context.timers.timeout(*this, COUNTDOWN, [this] { startLoading(); });
}

// From here on the game is no longer offered in the lobby, and addPlayer() rejects latecomers once
// the stage is BATTLE.
void GameHost::startLoading() {
    m_multiplayer.context.timers.clear(m_keepAlive);
    unlist();
    sendState(StateItemVO::PREPARE);
    prepareBattle();
}

// The host gets no message from itself, so it counts itself as prepared here.
void GameHost::_battleReady() {
    report(StateItemVO::WAITING);
    prepared(name());
}

void GameHost::prepared(const std::string& player) {
    // A repeated report isn't inserted again and ends here, so it can't start the battle twice.
    // With two players, the first report leaves the size at 1 and returns, and the second makes it
    // 2 and goes on.
    if (!m_prepared.insert(player).second || m_prepared.size() < m_game->_players.size()) return;
    sendState(StateItemVO::START);
    reportStart();
}

std::unique_ptr<ISynchronizationModule> GameHost::_synchronizationModule() {
    std::vector<std::string> members;
    for (const auto& player : m_game->_players) members.push_back(player->_gameProfileName);
    return std::make_unique<HostSynchronizationModule>(*m_room, name(), members);
}

}  // namespace qor
