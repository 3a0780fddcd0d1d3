#include "online/game/member.h"

#include <algorithm>

#include "base/log.h"
#include "messages/refusals.h"
#include "online/game/multiplayer.h"
#include "online/game/reports.h"

namespace qor {
namespace {

constexpr Logger logger("online.GameMember");
constexpr int LONGEST_PAUSE = 3200;  // ms; the server hears an address only so often

}  // namespace

GameMember::GameMember(Multiplayer& all, std::shared_ptr<GameModel> game)
    : m_all(all), m_game(std::move(game)), m_name(all.program.profile._profileName) {}

void GameMember::detach() {
    Releasable::detach();
    if (m_room) m_room->_disconnect();
}

void GameMember::enterRoom() {
    m_room = make<RoomProxyV4>(m_all.program.network);
    m_room->_connected.add(*this, &GameMember::entered);
    m_room->_disconnected.add(*this, &GameMember::onDisconnected);
    m_room->_clientAdded.add(*this, &GameMember::added);
    m_room->_clientRemoved.add(*this, &GameMember::onRemoved);
    for (const char* const method : GameMessage::ALL)
        m_room->_messages(method).add(*this, &GameMember::onMessage);
    m_room->_connect(m_game->_gameId, m_name, m_all.program.services._ticket());
}

void GameMember::enterSetUp() {
    awaitNothing();
    m_stage = SET_UP;
    m_all._processing(false);
    m_all._setUpEntered();
}

void GameMember::prepareBattle() {
    awaitNothing();
    m_stage = BATTLE;
    for (const auto& player : m_game->_players)  // no stranger learns where he lives
        if (player->_gameProfileName != m_name) m_room->_speakDirectly(player->_gameProfileName);
    report(StateItemVO::LOADING);
    m_all._prepareBattleRequested();
}

void GameMember::reportStart() {
    m_all.program.services._invoke(SEND_BATTLE_START, reportOfStart(*m_game), *this,
                                   &GameMember::startReported);
}

void GameMember::startReported(const Answer<SendBattleStartResponse>& answer) {
    if (answer.end == End::done && answer.response->Message != OPPONENT_NOT_READY)
        return m_all._startBattleRequested();
    m_all.program.timers.timeout(*this, m_pause, [this] { reportStart(); });
    m_pause = std::min(2 * m_pause, LONGEST_PAUSE);
}

void GameMember::onRemoved(const std::string& client) {
    if (m_stage != BATTLE) return removed(client);
    if (m_game->player(client)) m_all._opponentLeft();
}

void GameMember::onDisconnected() { m_stage == BATTLE ? m_all._connectionLost() : disconnected(); }

void GameMember::onMessage(const std::string& sender, const std::string& method, const amf::Bytes& payload) {
    try {
        if (method != GameMessage::CHAT_MESSAGE)
            hear(sender, method, payload);
        else if (m_game->player(sender))
            m_all._chatMessageRecieved(sender, amf::fromBytes<ChatMessageStructure>(payload)->_message);
    } catch (const DataError& error) {
        logger.warn("{0} of {1} refused: {2}", method, sender, error.what());
    }
}

void GameMember::_sendChatMessage(const std::string& text) {
    sendToOthers(GameMessage::CHAT_MESSAGE, amf::toBytes(ChatMessageStructure(m_name, text)));
}

// Who is away learns by himself that he is.
void GameMember::send(const std::string& client, const char* method, const amf::Bytes& payload) {
    try {
        m_room->_send(client, method, payload);
    } catch (const ArgumentError&) {
    }
}

// Strangers may stand in the room.
void GameMember::sendToOthers(const char* method, const amf::Bytes& payload) {
    for (const auto& player : m_game->_players)
        if (player->_gameProfileName != m_name) send(player->_gameProfileName, method, payload);
}

void GameMember::report(StateItemVO::State state) {
    sendToOthers(GameMessage::REPORT_GAME_STATE, amf::toBytes(StateItemVO(m_name, state)));
}

int GameMember::stateOf(const std::string& player, const amf::Bytes& payload) {
    const auto item = amf::fromBytes<StateItemVO>(payload);
    return item->_profileName == player ? item->_gameState : StateItemVO::UNDEFINED;
}

void GameMember::await(int milliseconds, const std::string& title, const std::string& text) {
    awaitNothing();
    m_patience = m_all.program.timers.timeout(*this, milliseconds, [=, this] { leave(title, text); });
}

void GameMember::awaitNothing() { m_all.program.timers.clear(m_patience); }

void GameMember::leave(const std::string& title, const std::string& text) {
    m_all.program.alerts._showPopUpMessage(title, text);
    m_all._leaveGame();
}

}  // namespace qor
