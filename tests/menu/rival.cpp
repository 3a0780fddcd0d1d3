/*
 * Plays the opponent's side of the lobby and battle protocol for a test, without simulating a
 * battle. Calls from the room arrive in callReceived, which settles sessions at once but only
 * queues relayed messages; poll takes them from the queue and passes them to answer, then to the
 * virtual received. Answers leave through the virtual send, so a subclass can alter them. Progress
 * depends on the test calling poll or until, and both host and join begin with leave, which resets
 * the shared state.
 */
#include "menu/rival.h"

#include "messages/encoding.h"
#include "messages/refusals.h"
#include "online/game/game_data.h"
#include "online/game/member.h"

namespace qor {
namespace {

// The ending matters: answer and answerAsHost recognise tick messages by the suffix
// ReceiveCallback.
constexpr const char* REPORT = "_noopReceiveCallback";
constexpr int TICKS_AHEAD = 20;

amf::Bytes numbers(std::initializer_list<int> list) {
    amf::Output out;
    for (const int number : list) out.writeInt(number);
    return out.take();
}

}  // namespace

Rival::Rival(const std::string& server, const std::string& name)
    : m_network(server), m_player(m_network, name) {
    registerGameAliases();
    if (!m_player.login("secret of " + name) && !m_player.registerUser())
        throw Error(name + " can't log in: " + m_player.fault);
}

void Rival::host(const std::string& title) {
    leave();
    // Set after leave, which clears it; sessionReceived and answer choose the host's part by it.
    m_isHost = true;
    CreateGameRequest create;
    create.MatchName = title;
    m_game._gameId = m_player.call(CREATE_GAME, create)->LobbyGameId;
    m_game._hostName = m_player.name;
    m_game._map = multiplayerMaps().front();
    m_game._addPlayer({m_player.name, 30});
    m_player.enter(m_game._gameId);
    // Attached before the game is published, so that the first joiner's arrival isn't missed.
    m_player.room->_receivedCall.add(*this, &Rival::callReceived);
    PublishLobbyGameRequest publish;
    publish.LobbyGameID = m_game._gameId;
    m_player.call(PUBLISH_GAME, publish);
}

void Rival::join(const std::string& host) {
    leave();
    const bool isFound = until([&] {
        const auto games = m_player.call(GET_LOBBY_GAMES);
        // A failed call counts as an empty list, so until asks again instead of giving up.
        for (const auto& game : games ? games->Items : decltype(games->Items)())
            if (game->Host == host) m_game._gameId = game->GameId;
        return !m_game._gameId.empty();
    });
    if (!isFound) throw Error(host + " has no game");
    m_player.enter(m_game._gameId);
    m_player.room->_receivedCall.add(*this, &Rival::callReceived);
    // Clients who are already in the room are treated as if they had just been added, which starts
    // the same handshake. The own name is skipped.
    m_player.room->_send("REQUEST_USERLIST_CALLBACK", {}, [this](const amf::Value& list) {
        for (const amf::Value& client : amf::toList(list))
            if (client.toText() != m_player.name) callReceived("CLIENT_ADDED_CALLBACK", {client});
    });
}

void Rival::leave() {
    m_player.room.reset();
    m_game = {};
    m_isHost = m_isFighting = false;
    // A new session tells the opponent to start numbering at 1 again, as sessionReceived does
    // here.
    m_session = randomId(8);
    m_other.clear();
    m_otherSession.clear();
    m_sent = m_received = 0;
    // With -1 the first report starts at tick 0.
    m_ticks = -1;
    m_receivedMessages.clear();
}

void Rival::poll() {
    m_network.wait(1);
    while (!m_receivedMessages.empty()) {
        // Taken out of the queue before it is answered, because answering can wait for the network
        // in begin, and that can add further messages.
        const Message message = std::move(m_receivedMessages.front());
        m_receivedMessages.pop_front();
        answer(message);
        received(message);
    }
}

bool Rival::until(const std::function<bool()>& isDone, int milliseconds) {
    const auto end = std::chrono::steady_clock::now() + std::chrono::milliseconds(milliseconds);
    while (!isDone()) {
        if (std::chrono::steady_clock::now() > end) return false;
        poll();
    }
    return true;
}

void Rival::sendNumbered(int index, const std::string& method, const amf::Bytes& payload) {
    if (!m_player.room || m_other.empty()) return;
    m_player.room->_send("REQUEST_RELAY_CALLBACK", {m_player.name, m_other, index, method,
                                                    std::make_shared<amf::ByteArray>(payload), m_received});
}

void Rival::callReceived(const std::string& method, const std::vector<amf::Value>& fields) {
    const std::string client = fields.at(0).toText();
    if (method == "CLIENT_ADDED_CALLBACK") {
        m_player.room->_send("REQUEST_HANDSHAKEREQUEST_CALLBACK",
                             {m_player.name, client, m_session, m_received});
    } else if (method == "CLIENT_REMOVED_CALLBACK") {
        if (client == m_other) m_other.clear();
    } else if (method == "REQUEST_HANDSHAKEREQUEST_CALLBACK") {
        sessionReceived(client, fields.at(1).toText());
        m_player.room->_send("REQUEST_HANDSHAKE_CALLBACK", {m_player.name, client, m_session, m_received});
    } else if (method == "REQUEST_HANDSHAKE_CALLBACK") {
        sessionReceived(client, fields.at(1).toText());
    } else if (method == "REQUEST_PEERID_CALLBACK") {
        invitationReceived(fields.at(1).toText());
    } else if (method == "REQUEST_RELAY_CALLBACK" && fields.at(1).toInt() == m_received + 1) {
        // Only the next number is accepted. After message 4, a repeated 4 or an early 6 is ignored
        // and 5 is taken.
        ++m_received;
        m_receivedMessages.push_back({fields.at(2).toText(), fields.at(3).object<amf::ByteArray>()->bytes});
    }
}

void Rival::sessionReceived(const std::string& client, const std::string& session) {
    // Both handshake messages carry the session, so it can arrive twice; resetting the counters
    // again would break the numbering.
    if (session == m_otherSession) return;
    m_other = client;
    m_otherSession = session;
    m_sent = m_received = 0;
    // m_other has to be set by now, or sendNumbered would drop this first message.
    if (m_isHost) send(GameMessage::GAME_DATA, amf::toBytes(amf::Value(hashOfGameData())));
}

void Rival::answer(const Message& message) {
    try {
        m_isHost ? answerAsHost(message) : answerAsJoiner(message);
    } catch (const DataError&) {  // the opponent can send invalid data too
    }
    // Each confirmation from the host triggers the next report: after 20 is confirmed, the joiner
    // reports 21 to 40. For a host fightUntil does nothing.
    if (fights && m_isFighting && message.method.ends_with("ReceiveCallback"))
        fightUntil(m_ticks + TICKS_AHEAD);
}

void Rival::answerAsHost(const Message& message) {
    // The joiner's messages lead to the start in this order: join, ready, waiting. Only a report
    // of WAITING starts the battle.
    if (message.method == GameMessage::JOIN_GAME) {
        m_game._addPlayer({m_other, 30});
        send(GameMessage::UPDATE_GAME, m_game.packed());
    } else if (message.method == GameMessage::CHANGE_REQUEST) {
        send(GameMessage::COUNTDOWN_STARTED, {});
        tellState(GameMessage::CHANGE_GAME_STATE, m_other, StateItemVO::PREPARE);
    } else if (message.method == GameMessage::REPORT_GAME_STATE) {
        if (amf::fromBytes<StateItemVO>(message.payload)->_gameState != StateItemVO::WAITING) return;
        tellState(GameMessage::CHANGE_GAME_STATE, m_other, StateItemVO::START);
        begin(m_player.name, m_other);
    } else if (message.method.ends_with("ReceiveCallback") && fights) {
        amf::Input in(message.payload);
        in.readInt();
        const int tick = in.readInt();
        // Confirms only ticks that are new, so a repeated or older report gets no reply.
        if (tick > m_ticks) send(REPORT, numbers({m_ticks = tick}));
    }
}

void Rival::answerAsJoiner(const Message& message) {
    const amf::Bytes& payload = message.payload;
    if (message.method == GameMessage::GAME_DATA) {
        JoinGameStructure request;
        request._profile = std::make_shared<InitialProfileVO>(m_player.name, 30);
        send(GameMessage::JOIN_GAME, amf::toBytes(request));
    } else if (message.method == GameMessage::UPDATE_GAME) {
        // The map is unset until the first update after leave, so readiness is requested once and
        // later updates are just stored.
        const bool isNew = !m_game._map;
        m_game = *GameModel::unpacked(payload);
        if (!isNew || !m_game.player(m_player.name)) return;
        PlayerItemVO wished = *m_game.player(m_player.name);
        wished._ready = true;
        send(GameMessage::CHANGE_REQUEST, amf::toBytes(wished));
    } else if (message.method == GameMessage::CHANGE_GAME_STATE) {
        if (amf::fromBytes<StateItemVO>(payload)->_gameState != StateItemVO::START)
            return tellState(GameMessage::REPORT_GAME_STATE, m_player.name, StateItemVO::WAITING);
        begin(m_game._hostName, m_player.name);
        if (fights) fightUntil(TICKS_AHEAD);
    }
}

void Rival::begin(const std::string& host, const std::string& guest) {
    m_isFighting = true;
    // Repeats only while the server says that the opponent isn't ready, at most 50 times with 100
    // ms between, about 5 s. Both sides name the host first.
    for (int tries = 0; tries < 50 && m_player.reportStart(m_game._gameId, host, guest); ++tries) {
        if (m_player.fault != OPPONENT_NOT_READY) return;
        m_network.wait(100);
    }
}

void Rival::fightUntil(int tick) {
    if (m_isHost || tick <= m_ticks) return;
    send(REPORT, numbers({m_ticks + 1, tick}));
    m_ticks = tick;
}

}  // namespace qor
