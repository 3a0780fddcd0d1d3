/*
 * Runs the part of a game membership that does not depend on the player's role: the room, the
 * stage, the timeouts and the report that starts the battle. The room's signals arrive in private
 * handlers, which look at the stage or the message and pass them either to the virtual methods of
 * the derived class or to signals of Multiplayer. Derived classes drive the stages by calling
 * enterRoom(), enterSetUp(), prepareBattle() and reportStart() in this order. All work goes
 * through m_room, which exists only after enterRoom().
 */
#include "online/game/member.h"

#include <algorithm>

#include "base/log.h"
#include "messages/refusals.h"
#include "online/game/multiplayer.h"
#include "online/game/reports.h"

namespace qor {
namespace {

constexpr Logger logger("online.GameMember");
constexpr int MAX_RETRY_DELAY = 3200;  // ms

}  // namespace

GameMember::GameMember(Multiplayer& multiplayer, std::shared_ptr<GameModel> game)
    : m_multiplayer(multiplayer), m_game(std::move(game)), m_name(multiplayer.context.profile._profileName) {}

// The room is null until enterRoom() has been called, hence the check.
void GameMember::detach() {
    Releasable::detach();
    if (m_room) m_room->_disconnect();
}

void GameMember::enterRoom() {
    m_room = make<RoomProxyV4>(m_multiplayer.context.network);
    // Connect all handlers before _connect(), so that no signal of the room is missed.
    m_room->_connected.add(*this, &GameMember::entered);
    m_room->_disconnected.add(*this, &GameMember::onDisconnected);
    m_room->_clientAdded.add(*this, &GameMember::added);
    m_room->_clientRemoved.add(*this, &GameMember::onRemoved);
    // A message name that isn't in GameMessage::ALL gets no handler here, so a new message must be
    // added to that list too.
    for (const char* const method : GameMessage::ALL)
        m_room->_messages(method).add(*this, &GameMember::onMessage);
    m_room->_connect(m_game->_gameId, m_name, m_multiplayer.context.services._ticket());
}

void GameMember::enterSetUp() {
    stopTimeout();
    // Set the stage before emitting signals: if a handler leaves the game, _leaveGame() must find
    // SET_UP in order to emit _setUpLeft.
    m_stage = SET_UP;
    m_multiplayer._processing(false);
    m_multiplayer._setUpEntered();
}

void GameMember::prepareBattle() {
    stopTimeout();
    // From here on, onRemoved() and onDisconnected() emit signals of Multiplayer instead of
    // calling the derived class.
    m_stage = BATTLE;
    // Connect directly only to players: other members of the room must not learn this player's address.
    for (const auto& player : m_game->_players)
        if (player->_gameProfileName != m_name) m_room->_speakDirectly(player->_gameProfileName);
    report(StateItemVO::LOADING);
    m_multiplayer._prepareBattleRequested();
}

void GameMember::reportStart() {
    m_multiplayer.context.services._invoke(SEND_BATTLE_START, reportOfStart(*m_game), *this,
                                           &GameMember::startReported);
}

void GameMember::startReported(const ServiceResult<SendBattleStartResponse>& result) {
    // A successful request isn't enough, because the server can also answer that the opponent
    // hasn't reported yet. The code is tested first, so the response is read only after a success.
    // Every other result, including a failed request, leads to another attempt.
    if (result.code == ResultCode::success && result.response->Message != OPPONENT_NOT_READY)
        return m_multiplayer._startBattleRequested();
    m_multiplayer.context.timers.timeout(*this, m_retryDelay, [this] { reportStart(); });
    // The delay doubles after the timer is set, so the waits are 100, 200, 400, 800, 1600 and then
    // always 3200 ms.
    m_retryDelay = std::min(2 * m_retryDelay, MAX_RETRY_DELAY);
}

void GameMember::onRemoved(const std::string& client) {
    if (m_stage != BATTLE) return removed(client);
    // Other members of the room may go during a battle without any effect; only the loss of a
    // player counts.
    if (m_game->player(client)) m_multiplayer._opponentLeft();
}

void GameMember::onDisconnected() { m_stage == BATTLE ? m_multiplayer._connectionLost() : disconnected(); }

void GameMember::onMessage(const std::string& sender, const std::string& method, const amf::Bytes& payload) {
    // Both the parsing of chat messages and received() can throw DataError. Catching it here drops
    // the one invalid message and keeps the game running.
    try {
        // Chat messages from members who aren't players are dropped silently. The name shown is
        // the sender's name from the room, not the one inside the message.
        if (method != GameMessage::CHAT_MESSAGE)
            received(sender, method, payload);
        else if (m_game->player(sender))
            m_multiplayer._chatMessageRecieved(sender,
                                               amf::fromBytes<ChatMessageStructure>(payload)->_message);
    } catch (const DataError& error) {
        logger.warn("refused {0} from {1}: {2}", method, sender, error.what());
    }
}

void GameMember::_sendChatMessage(const std::string& text) {
    sendToOthers(GameMessage::CHAT_MESSAGE, amf::toBytes(ChatMessageStructure(m_name, text)));
}

// Does nothing if the client has disconnected: onRemoved() handles that.
void GameMember::send(const std::string& client, const char* method, const amf::Bytes& payload) {
    try {
        m_room->_send(client, method, payload);
    } catch (const ArgumentError&) {
    }
}

// Sends only to the players, because the room can have other members.
void GameMember::sendToOthers(const char* method, const amf::Bytes& payload) {
    for (const auto& player : m_game->_players)
        if (player->_gameProfileName != m_name) send(player->_gameProfileName, method, payload);
}

void GameMember::report(StateItemVO::State state) {
    sendToOthers(GameMessage::REPORT_GAME_STATE, amf::toBytes(StateItemVO(m_name, state)));
}

// The name in the message must equal `player`. For example, if a message checked for "A" contains
// the name "B" and the state START, the result is UNDEFINED.
int GameMember::readState(const std::string& player, const amf::Bytes& payload) {
    const auto item = amf::fromBytes<StateItemVO>(payload);
    return item->_profileName == player ? item->_gameState : StateItemVO::UNDEFINED;
}

void GameMember::startTimeout(int milliseconds, const std::string& title, const std::string& text) {
    stopTimeout();
    // The lambda copies title and text, since the caller's strings may be gone when the timer
    // fires.
    m_timeout = m_multiplayer.context.timers.timeout(*this, milliseconds, [=, this] { leave(title, text); });
}

void GameMember::stopTimeout() { m_multiplayer.context.timers.clear(m_timeout); }

// _leaveGame() gives up Multiplayer's ownership of this object, so it must stay the last step, and
// callers shouldn't use members afterwards.
void GameMember::leave(const std::string& title, const std::string& text) {
    m_multiplayer.context.alerts._showPopUpMessage(title, text);
    m_multiplayer._leaveGame();
}

}  // namespace qor
