/*
 * Runs the side of a player who enters another player's game. After entering the room, it waits
 * for the host's data hash, asks to join if its own is equal, and begins set-up when the host
 * sends a game that includes this player. Messages from anyone but the host are ignored. The local
 * GameModel is a copy that each update replaces, so the player's own changes are sent as requests.
 * Countdown, loading and battle then follow the host's messages.
 */
#include "online/game/joiner.h"

#include "display/settings.h"
#include "lockstep/peers.h"
#include "online/game/game_data.h"
#include "online/game/multiplayer.h"

namespace qor {
namespace {

// Timeouts in milliseconds:
constexpr int CONNECT_TIMEOUT = 10000;  // for connecting to the host
constexpr int JOIN_TIMEOUT = 60000;     // for the host to accept the player
constexpr int COUNTDOWN_TIMEOUT = 15000;

constexpr const char *CLOSED = "Game closed.",
                     *CLOSED_TEXT = "The host canceled game setup or lost connection.";
constexpr const char *GONE = "Game no longer exists.",
                     *GONE_TEXT = "Can not connect the game. The game no longer exists";

}  // namespace

GameJoiner::GameJoiner(Multiplayer& multiplayer, std::shared_ptr<GameModel> game,
                       const LobbyGameItemVO& chosen)
    : GameMember(multiplayer, std::move(game)) {
    // The host's name must be known before the room is entered, because added(), removed() and
    // received() compare members with it.
    m_game->_hostName = chosen.Host;
    m_game->_gameId = chosen.GameId;
    startTimeout(CONNECT_TIMEOUT, GONE, GONE_TEXT);
    enterRoom();
}

void GameJoiner::added(const std::string& client) {
    // Once the host is present, the short limit for connecting gives way to the longer one for
    // being accepted.
    if (client == m_game->_hostName && stage() == ENTERING) startTimeout(JOIN_TIMEOUT, GONE, GONE_TEXT);
}

void GameJoiner::removed(const std::string& client) {
    // When another player leaves, nothing happens here, because the host sends an updated game.
    if (client == m_game->_hostName) leave(CLOSED, CLOSED_TEXT);
}

void GameJoiner::disconnected() {
    constexpr int NO_SUCH_ROOM = 404, NAME_TAKEN = 409;
    if (m_room->_refusal() == NO_SUCH_ROOM)
        leave(GONE, GONE_TEXT);
    else if (m_room->_refusal() == NAME_TAKEN)
        leave("Connection Rejected", "You are in this game already, in another window.");
    else
        leave(SERVER_AWAY, SERVER_AWAY_TEXT);
}

void GameJoiner::received(const std::string& sender, const std::string& method, const amf::Bytes& payload) {
    if (sender != m_game->_hostName) return;
    // The stage decides which messages count. One that comes at the wrong time is dropped without
    // an error.
    if (method == GameMessage::GAME_DATA && stage() == ENTERING)
        askToJoin(amf::Input(payload).readValue().toText());
    else if (method == GameMessage::JOIN_REJECT && stage() == ENTERING)
        leave("Connection Rejected", "Sorry, you can not connect the game because the game is already full.");
    else if (method == GameMessage::UPDATE_GAME && stage() != BATTLE)
        update(*GameModel::unpacked(payload));
    else if (method == GameMessage::COUNTDOWN_STARTED && stage() == SET_UP && m_isReady)
        startCountdown();
    else if (method == GameMessage::CHANGE_GAME_STATE)
        changeState(readState(name(), payload));
}

void GameJoiner::askToJoin(const std::string& hostsDataHash) {
    // Both machines must compute the battle from equal maps and rules, so a difference ends the
    // attempt before the host is asked.
    if (hostsDataHash != hashOfGameData())
        return leave("Different version.", "Your game and the host's differ. Update both.");
    JoinGameStructure request;
    request._gameId = m_game->_gameId;
    request._profile = std::make_shared<InitialProfileVO>(name(), SettingsMaster::_frameRate);
    send(m_game->_hostName, GameMessage::JOIN_GAME, amf::toBytes(request));
}

void GameJoiner::_makeReady() {
    // Kept apart from the model, which the host's updates overwrite. The copy below leaves the
    // model itself unchanged until the host confirms the wish.
    m_isReady = true;
    PlayerItemVO wished = *m_game->player(name());
    wished._ready = true;
    send(m_game->_hostName, GameMessage::CHANGE_REQUEST, amf::toBytes(wished));
}

void GameJoiner::startCountdown() {
    m_isStarting = true;  // keeps the player from leaving the game
    // Applies if the host announces the start but then never tells the players to load the battle.
    startTimeout(COUNTDOWN_TIMEOUT, CLOSED, CLOSED_TEXT);
}

void GameJoiner::update(const GameModel& game) {
    // Checked before the model is replaced, so a wrong message leaves it as it was. Afterwards
    // player(name()) can't be null, which _makeReady() relies on.
    if (!game.player(name()) || !game.player(m_game->_hostName) || game._hostName != m_game->_hostName ||
        game._gameId != m_game->_gameId)
        throw DataError("it is about another game");
    // Must be compared before the assignment. A new map lets the countdown go on, since the host
    // replaces RandomMap when starting.
    const bool hasNewMap = game._map != m_game->_map;
    *m_game = game;
    if (!hasNewMap) {  // a player has joined, left or changed colour, which stops the countdown
        m_isStarting = false;
        stopTimeout();
    }
    // The first valid update is also the host's answer that the player has been accepted.
    if (stage() == ENTERING)
        enterSetUp();
    else
        m_multiplayer._gameChanged();
}

void GameJoiner::changeState(int state) {
    if (state == StateItemVO::PREPARE && stage() == SET_UP) {
        // The host's word isn't enough to start: this player must have agreed, and the game must
        // be playable.
        if (!m_isReady || !m_game->_canBeFought())
            return leave("Game closed.", "The host began a game that can't be played.");
        prepareBattle();
    }
    // Counts only after _battleReady(), and only once, because the flag is cleared in the same
    // step.
    if (state == StateItemVO::START && std::exchange(m_isPrepared, false)) reportStart();
}

void GameJoiner::_battleReady() {
    // Set before the report, which the host may answer with START.
    m_isPrepared = true;
    report(StateItemVO::WAITING);
}

std::unique_ptr<ISynchronizationModule> GameJoiner::_synchronizationModule() {
    return std::make_unique<JoinSynchronizationModule>(*m_room, m_game->_hostName, name());
}

}  // namespace qor
