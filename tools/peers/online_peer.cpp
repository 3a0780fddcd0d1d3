/*
 * Plays battles against another instance over a server. The host creates a game, enters its room
 * and publishes it; the joiner searches for a game of that host and enters it. Events of the room
 * only store the opponent, the rules, the hashes or an error in members, and the waiting methods
 * poll the network until these change. Both sides then run the same fight loop and exchange their
 * hashes once, at its end.
 */
#include "tools/peers/online_peer.h"

#include <chrono>

#include "messages/battle_end.h"

namespace qor {
namespace {

using SteadyClock = std::chrono::steady_clock;

// Types of messages between two instances of this program:
constexpr const char* BEGIN = "begin";
constexpr const char* HASHES = "hashes";

}  // namespace

// Registers only if the login fails, so a name can be used again in later runs. The password
// follows from the name and needn't be stored.
OnlinePeer::OnlinePeer(const std::string& server, const std::string& name, const std::string& localAddress)
    : m_network(server, localAddress), m_player(m_network, name) {
    if (!m_player.login("secret of " + name) && !m_player.registerUser())
        throw Error(name + " can't log in: " + m_player.fault);
}

// Callers can use the result without a check, since a missing response or a status other than 200
// throws. The type of the request follows from the service alone.
template <class Request, class Response>
std::shared_ptr<Response> OnlinePeer::call(const Service<Request, Response>& service,
                                           const std::type_identity_t<Request>& request) {
    const auto response = m_player.call(service, request);
    if (!response || response->StatusCode != 200) throw Error(std::string(service.operation) + " has failed");
    return response;
}

// Also returns, without an exception, once m_error is set. So the condition may still be unmet
// afterwards, and fight() checks m_error before it starts.
void OnlinePeer::waitFor(const std::function<bool()>& isDone, const char* what) {
    if (!m_player.waitFor([&] { return isDone() || !m_error.empty(); }, 30000))
        throw Error(std::string("timeout while waiting for ") + what);
}

void OnlinePeer::enter(const std::string& game) {
    // Values from the previous battle would end the next waits at once.
    m_opponent.clear();
    m_error.clear();
    m_rules.reset();
    m_opponentHashes.clear();
    m_room = make<RoomProxyV4>(m_network);
    // The listeners are added before the connection starts, so that they miss no event.
    m_room->_clientAdded.add(*this, &OnlinePeer::added);
    m_room->_clientRemoved.add(*this, &OnlinePeer::removed);
    m_room->_disconnected.add(*this, &OnlinePeer::disconnected);
    for (const char* const method : {BEGIN, HASHES})
        m_room->_messages(method).add(*this, &OnlinePeer::received);
    m_room->_connect(game, m_player.name, m_player.ticket);
}

OnlinePeer::Outcome OnlinePeer::host(const Rules& rules) {
    CreateGameRequest create;
    create.MatchName = m_player.name + "'s battle";
    const std::string game = call(CREATE_GAME, create)->LobbyGameId;
    enter(game);
    // The game is published only after the host is in its room, so a joiner who finds it also
    // finds the host there.
    waitFor([&] { return m_room->_isConnected(); }, "the room");
    PublishLobbyGameRequest publish;
    publish.LobbyGameID = game;
    call(PUBLISH_GAME, publish);
    waitFor([&] { return !m_opponent.empty(); }, "an opponent");
    UnpublishLobbyGameRequest unpublish;
    unpublish.LobbyGameID = game;
    call(UNPUBLISH_GAME, unpublish);
    return fight(0, rules);
}

std::string OnlinePeer::findGame(const std::string& host) {
    const auto games = call(GET_LOBBY_GAMES);
    for (const auto& game : games->Items)
        if (game->Host == host) return game->GameId;
    return "";
}

OnlinePeer::Outcome OnlinePeer::join(const std::string& host) {
    // The name is left over from the previous battle and would skip the search.
    m_opponent.clear();
    for (int tries = 0; m_opponent.empty(); ++tries) {
        if (tries > 300) throw Error(host + " has no game");
        const std::string game = findGame(host);
        if (!game.empty()) enter(game);
        // After a timeout, search again: the host may have left that game and created another one.
        m_player.waitFor([&] { return !m_opponent.empty(); }, game.empty() ? 100 : 10000);
    }
    waitFor([&] { return m_rules.has_value(); }, "the battle");
    // The rules are missing only if an error ended the wait. Then the default rules have no
    // effect, because fight() returns that error at once.
    return fight(1, m_rules.value_or(Rules()));
}

// The begin message holds seed, ticks and speed, in the order of the fields of Rules. The hashes
// are appended until the payload is used up.
void OnlinePeer::received(const std::string&, const std::string& method, const amf::Bytes& payload) {
    amf::Input in(payload);
    if (method == BEGIN) m_rules = {in.readInt(), in.readInt(), in.readInt()};
    if (method != HASHES) return;
    while (in.bytesLeft() > 0) m_opponentHashes.push_back(in.readLong());
}

OnlinePeer::Outcome OnlinePeer::fight(int side, const Rules& rules) {
    Outcome outcome;
    outcome.error = m_error;
    if (!m_error.empty()) return outcome;
    const auto seed = static_cast<uint64_t>(rules.seed * 1000 + side * 100);
    std::array<std::string, 2> names{m_player.name, m_opponent};
    // Both sides need the host's name first, as they must set up the same battle.
    if (side == 1) std::swap(names[0], names[1]);
    // The player is created before the begin message is sent, because the joiner starts its battle
    // as soon as that arrives.
    HeadlessPlayer player(side, 1, *m_room, names, seed);
    if (side == 0) {
        amf::Output out;
        for (const int number : {rules.seed, rules.ticks, rules.speed}) out.writeInt(number);
        m_room->_broadcast(BEGIN, out.take());
    }

    Random random(seed + 77);
    std::vector<uint64_t> hashes;
    // Decides whether the opponent has left, by the same rule as in the game.
    BattleEnd end;
    end.begin();
    auto next = SteadyClock::now(), lastFrame = next;
    while (static_cast<int>(hashes.size()) < rules.ticks && m_error.empty() && player.error().empty()) {
        m_network.poll();
        const bool hasTicked = player.tick();
        const std::chrono::duration<double> passed =
            SteadyClock::now() - std::exchange(lastFrame, SteadyClock::now());
        // A tick counts as its nominal duration, since ticks may run faster than real time here. A
        // frame without a tick counts as the time that has really passed.
        end.frame(!hasTicked, hasTicked ? 1.0 / GameConfig::REFERENCE_GAME_SPEED : passed.count());
        if (end.isKnown()) stop(m_opponent + " seems to have left");
        if (hasTicked) {
            if (random.between(0, 9) == 0) player.giveRandomOrder();
            hashes.push_back(player.world().hash());
        } else if (rules.speed == 0) {
            // Without this wait, the loop would use a whole core while it waits for the opponent.
            m_network.wait(20);
        }
        if (rules.speed == 0) continue;
        // Advances the planned time and not the current one, so frames after a late one catch up.
        // A speed of 30 gives 33333 microseconds per frame.
        next += std::chrono::microseconds(1000000 / rules.speed);
        while (SteadyClock::now() < next)
            m_network.wait(static_cast<int>(
                std::chrono::ceil<std::chrono::milliseconds>(next - SteadyClock::now()).count()));
    }

    outcome.isDirect = m_room->isDirect(m_opponent);

    // The host sends its hashes first, and leaves once it has the joiner's. So both receive them.
    const auto sendHashes = [&] {
        amf::Output out;
        for (const uint64_t hash : hashes) out.writeLong(hash);
        m_room->_broadcast(HASHES, out.take());
    };
    if (side == 0) sendHashes();
    waitFor([&] { return !m_opponentHashes.empty(); }, "the opponent's hashes");
    // The error is read before the joiner's last wait, which ends when the host leaves. That sets
    // m_error too, but is the normal end of a battle.
    outcome.error = player.error() + m_error;
    if (side == 1) {
        sendHashes();
        // The condition is never true, so only m_error ends this wait; otherwise it throws after
        // the timeout.
        waitFor([] { return false; }, "the host to leave");
    }

    outcome.ticks = static_cast<int>(hashes.size());
    // Goes backwards, so the last assignment is the earliest difference. Index i - 1 belongs to
    // tick i: if ticks 40 and 41 differ, the result is 40.
    for (size_t i = std::min(hashes.size(), m_opponentHashes.size()); i > 0; --i)
        if (hashes[i - 1] != m_opponentHashes[i - 1]) outcome.difference = static_cast<int>(i);
    outcome.entities = player.world()._getReferencesDictionary().entities().size();
    return outcome;
}

}  // namespace qor
