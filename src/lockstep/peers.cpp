/*
 * Keeps the worlds of all players in step by agreeing on which orders take effect at which tick. A
 * joiner reports to the host the ticks it has finished with, together with its orders. The host
 * waits for the slowest member, checks the collected orders, and broadcasts the confirmed tick
 * with them. The joiner checks this confirmation against the orders it has sent, and both kinds of
 * module pass the result to _incomingOperationsCallback. In addition, the peers compare hashes of
 * their worlds at fixed intervals. A message that breaks the rules ends the synchronization.
 */
#include "lockstep/peers.h"

#include <algorithm>
#include <climits>

#include "base/log.h"
#include "world/core/logical_world.h"
#include "world/core/owner.h"

namespace qor {
namespace {

constexpr Logger logger("controller.SynchronizationModule");

// The method name tells whether orders follow the ticks. A message without orders must use the
// other name, because reading orders fails if there is no record.
constexpr const char* WITH_OPERATIONS = "_sendReceiveCallback";
constexpr const char* WITHOUT_OPERATIONS = "_noopReceiveCallback";
constexpr const char* HASH_OF_WORLD = "_worldHashCallback";
constexpr int HASH_INTERVAL = 300;     // ticks
constexpr int MAX_TICKS_AHEAD = 1000;  // counted from the last confirmed tick
// Applies to a report to the host as well as to a confirmation from it.
constexpr size_t MAX_MESSAGE_BYTES = 32768;

// Limit for a peer's orders that took effect in the last RECENT_TICKS or will take effect later. A person
// gives a few orders a second, most of 70 bytes and none above 600. Without the limit, a modified program
// could fill the world with entities.
constexpr size_t MAX_RECENT_BYTES = 16 << 10;
constexpr int RECENT_TICKS = 100;

// Reads a single order or a pack of several orders.
Operations readOrders(amf::Input& in) {
    // The message can contain any registered record, for example a waypoint, so the type is tested
    // after reading.
    const auto read = in.readObject<amf::Record>();
    if (const auto pack = std::dynamic_pointer_cast<OperationsMultiplePack>(read)) return pack->operations;
    const auto one = std::dynamic_pointer_cast<IOperation>(read);
    if (!one) throw DataError("no operation");
    return {one};
}

// Counterpart of the host's broadcast: a count, then that many records. A record may be a pack, so
// the result can be longer than the count.
Operations readConfirmed(amf::Input& in) {
    Operations confirmed;
    for (int count = in.readCount(); count > 0; --count) {
        const Operations read = readOrders(in);
        confirmed.insert(confirmed.end(), read.begin(), read.end());
    }
    return confirmed;
}

// Extra bytes make a message invalid. This also rejects orders in a message whose method says that
// there are none.
void expectEnd(const amf::Input& in) {
    if (in.bytesLeft() > 0) throw DataError("there is more than there should be");
}

}  // namespace

BaseSynchronizationModule::BaseSynchronizationModule(IRoomProxy& room, std::string host)
    : m_room(room), m_host(std::move(host)) {
    room._messages(HASH_OF_WORLD).add(*this, &BaseSynchronizationModule::hashReceived);
}

void BaseSynchronizationModule::_ticked(int tick) {
    // Hashes are taken at the ticks 300, 600, 900 and so on.
    if (tick == 0 || tick % HASH_INTERVAL != 0) return;
    m_hash = {tick, m_world->hash()};
    m_digest = m_world->digest();
    amf::Output out;
    out.writeInt(tick);
    out.writeLong(m_hash.value);
    m_room._broadcast(HASH_OF_WORLD, out.take());
    // A faster peer's hash may have arrived before this world reached the tick, so the stored
    // hashes are compared now.
    for (const auto& [peer, hash] : m_hashes) compare(peer);
}

void BaseSynchronizationModule::hashReceived(const std::string& sender, const std::string&,
                                             const amf::Bytes& payload) {
    // The length must be 12 bytes: 4 for the tick and 8 for the hash.
    if (!isSynchronizing() || !isPeer(sender) || payload.size() != 12) return;
    amf::Input in(payload);
    const int tick = in.readInt();
    // Keeps the newest hash of each peer and replaces the one before.
    m_hashes[sender] = {tick, in.readLong()};
    compare(sender);
}

// Hashes of different ticks say nothing about each other. If a peer's hash for tick 600 arrives
// while this world's last one is for 300, it waits in m_hashes until _ticked(600) compares it. The
// digest in the message belongs to the same tick as m_hash.
void BaseSynchronizationModule::compare(const std::string& peer) {
    const Hash& other = m_hashes[peer];
    if (other.tick == m_hash.tick && other.value != m_hash.value)
        m_world->_abort("the world of " + peer + " is another at tick " + std::to_string(other.tick) + "\n" +
                        m_digest);
}

// The answer depends on the present state of the world, so the time of the call matters: an order
// may name something that doesn't exist here yet.
bool BaseSynchronizationModule::mayIssue(const std::string& player, const IOperation& order) const {
    const Owner* issuer = order.issuer(*m_world);
    if (issuer && issuer->_getName() == player) return true;
    logger.error("dropped {0} from {1}: it commands {2}", order._name(), player,
                 issuer ? issuer->_getName() : "no side");
    return false;
}

// Used on a player's own orders before they are sent. If a joiner sent an order that the host then
// dropped, the joiner would miss it in the confirmation and report the host.
Operations BaseSynchronizationModule::filterAllowed(const std::string& player,
                                                    const Operations& orders) const {
    Operations allowed;
    std::copy_if(orders.begin(), orders.end(), std::back_inserter(allowed),
                 [&](const auto& order) { return mayIssue(player, *order); });
    return allowed;
}

bool BaseSynchronizationModule::addWithinLimit(OrderBytes& recentBytes, const Operations& added) const {
    // Removes orders that took effect more than RECENT_TICKS ago. At tick 250, entries below 150
    // go and the entry for 150 stays.
    recentBytes.erase(recentBytes.begin(),
                      recentBytes.lower_bound(m_world->_getCurrentTick() - RECENT_TICKS));
    // Counts the size of each order when it is encoded again, so the way orders are packed into
    // messages doesn't matter. The sizes are added even if the limit is then exceeded; both
    // callers end the synchronization in that case.
    for (const auto& operation : added) recentBytes[operation->tick] += amf::toBytes(*operation).size();
    size_t bytes = 0;
    for (const auto& [tick, size] : recentBytes) bytes += size;
    return bytes <= MAX_RECENT_BYTES;
}

// Once the battle is decided, its stop tick is INT_MAX, and it runs on without the other players' orders.
bool BaseSynchronizationModule::isSynchronizing() const {
    return m_world && !m_world->_isAborted() && m_world->_getStopTick() < INT_MAX && !m_peerBrokeRules;
}

void BaseSynchronizationModule::reportViolation(const std::string& peer, const std::string& why) {
    logger.error("{0} breaks the rules: {1}", peer, why);
    // Set before the callback, so that isSynchronizing is already false while the callback runs.
    m_peerBrokeRules = true;
    _otherBrokeRules(peer + " breaks the rules: " + why);
}

HostSynchronizationModule::HostSynchronizationModule(IRoomProxy& room, const std::string& host,
                                                     const std::vector<std::string>& members)
    : BaseSynchronizationModule(room, host) {
    // Gives each member an entry before the first report. confirmReportedTicks takes the minimum
    // over the entries, so a member without one wouldn't hold back the confirmation.
    for (const std::string& member : members) m_members[member];
    for (const char* const method : {WITH_OPERATIONS, WITHOUT_OPERATIONS})
        room._messages(method).add(*this, &HostSynchronizationModule::received);
}

// The host's own report takes no message: it goes straight into the same list as the others. Ticks
// may be skipped but not repeated.
bool HostSynchronizationModule::_send(int tick, const Operations& operations) {
    const int last = m_members[m_host].reportedTick;
    if (tick <= last) throw ArgumentError("tick, already sent at tick #" + std::to_string(last));
    addReport(m_host, tick, filterAllowed(m_host, operations));
    return true;
}

void HostSynchronizationModule::received(const std::string& sender, const std::string& method,
                                         const amf::Bytes& payload) {
    if (!isSynchronizing()) return;
    // Uses find because the index operator would add an entry for a stranger, and the game would
    // then wait for reports from that player.
    const auto member = m_members.find(sender);
    if (member == m_members.end() || sender == m_host) {
        logger.error("ignored a report from {0}, who has not joined this game", sender);
        return;
    }
    // Declared outside the try block because they are used after it. The report is recorded once
    // all checks have passed.
    Operations operations;
    int last = 0;
    try {
        if (payload.size() > MAX_MESSAGE_BYTES) throw DataError("too long a report");
        amf::Input in(payload);
        const int first = in.readInt();
        last = in.readInt();
        // Reports must follow one another without a gap. If the member has reported up to tick 20,
        // the next report must start at 21, end no earlier than it starts, and end at most 1000
        // ticks after the last confirmed one.
        if (first != member->second.reportedTick + 1 || last < first || last > m_confirmed + MAX_TICKS_AHEAD)
            throw DataError("a report for the ticks " + std::to_string(first) + " to " +
                            std::to_string(last));
        if (method == WITH_OPERATIONS) operations = readOrders(in);
        expectEnd(in);
        // Orders take effect at the first tick after the reported ones, and that tick must lie
        // after the world's stop tick. With a stop tick of 40, a report with orders must end at 40
        // or later, so its orders start at 41 at the earliest.
        for (const auto& operation : operations)
            if (operation->tick != last + 1 || last < m_world->_getStopTick())
                throw DataError("an operation for another tick");
        if (!addWithinLimit(member->second.recentBytes, operations)) throw DataError("too many orders");
    } catch (const DataError& error) {
        // Returns before addReport, so the invalid report doesn't count as progress of the sender.
        return reportViolation(sender, error.what());
    }
    addReport(sender, last, operations);
}

void HostSynchronizationModule::addReport(const std::string& sender, int lastTick,
                                          const Operations& operations) {
    // A report without orders counts as well, because the others are waiting for the tick.
    m_members[sender].reportedTick = lastTick;
    // Orders are filed under the last reported tick, and within it in the sequence of arrival. The
    // broadcast keeps this sequence, so the host decides it for all players.
    for (const auto& operation : operations) m_unconfirmed[lastTick].push_back({sender, operation});
    confirmReportedTicks();
}

// Confirms as far as the slowest member has reported. With members at 30, 25 and 40, the ticks up
// to 25 are confirmed, and orders filed under later ticks stay in m_unconfirmed.
void HostSynchronizationModule::confirmReportedTicks() {
    int slowest = INT_MAX;
    for (const auto& [name, member] : m_members) slowest = std::min(slowest, member.reportedTick);
    if (slowest <= m_confirmed) return;
    m_confirmed = slowest;

    // Check the orders only now, when everything that a valid order refers to exists in the host's world.
    // Drop an order with an unknown id, because another player's entity could get this id before the order
    // takes effect.
    Operations confirmed;
    // Includes the orders filed under the confirmed tick itself.
    const auto end = m_unconfirmed.upper_bound(m_confirmed);
    for (auto orders = m_unconfirmed.begin(); orders != end; ++orders)
        for (const Order& order : orders->second)
            if (mayIssue(order.sender, *order.operation)) confirmed.push_back(order.operation);
    // The lists are up to date before the callback below, so a report made from within it couldn't
    // confirm the same orders twice.
    m_unconfirmed.erase(m_unconfirmed.begin(), end);

    // The format must match readConfirmed. The count is left out when there are no orders, because
    // then the method name says so.
    amf::Output out;
    out.writeInt(m_confirmed);
    if (!confirmed.empty()) out.writeInt(static_cast<int>(confirmed.size()));
    for (const auto& operation : confirmed) out.writeObject(*operation);
    m_room._broadcast(confirmed.empty() ? WITHOUT_OPERATIONS : WITH_OPERATIONS, out.take());
    // Called even without orders, since the confirmed tick itself is news.
    if (_incomingOperationsCallback) _incomingOperationsCallback(m_confirmed, confirmed);
}

JoinSynchronizationModule::JoinSynchronizationModule(IRoomProxy& room, std::string host, std::string joiner)
    : BaseSynchronizationModule(room, std::move(host)), m_joiner(std::move(joiner)) {
    for (const char* const method : {WITH_OPERATIONS, WITHOUT_OPERATIONS})
        room._messages(method).add(*this, &JoinSynchronizationModule::received);
}

// Returns false if the host can't be reached.
bool JoinSynchronizationModule::_send(int tick, const Operations& operations) {
    if (tick <= m_previousTick)
        throw ArgumentError("tick, already sent at tick #" + std::to_string(m_previousTick));
    const Operations own = filterAllowed(m_joiner, operations);
    amf::Output out;
    // The report covers all ticks since the last one. After a report up to 20, a call for tick 25
    // sends 21 and 25, which is what the host expects.
    out.writeInt(m_previousTick + 1);
    out.writeInt(tick);
    // One order goes without a pack; readOrders accepts both forms.
    if (own.size() == 1) out.writeObject(*own.front());
    if (own.size() > 1) {
        OperationsMultiplePack pack;
        pack.operations = own;
        out.writeObject(pack);
    }
    try {
        m_room._send(m_host, own.empty() ? WITHOUT_OPERATIONS : WITH_OPERATIONS, out.take());
    } catch (const ArgumentError&) {  // the host isn't connected
        return false;
    }
    // Changed after a successful send, so after a failure the next report covers the same ticks
    // again.
    m_previousTick = tick;
    // Kept in the sequence of sending for checkOrders, which compares encoded bytes. These orders
    // must therefore not be changed before they are confirmed.
    m_ownUnconfirmed.insert(m_ownUnconfirmed.end(), own.begin(), own.end());
    return true;
}

// Ends the battle if the host's message is invalid, lacks an order of this player, or has an invented one.
void JoinSynchronizationModule::received(const std::string& sender, const std::string& method,
                                         const amf::Bytes& payload) {
    if (!isSynchronizing() || sender != m_host) return;
    try {
        if (payload.size() > MAX_MESSAGE_BYTES) throw DataError("too long a confirmation");
        amf::Input in(payload);
        const int tick = in.readInt();
        // The host waits for this player too, so it can't rightly confirm a tick that this player
        // hasn't reported. A tick that is already confirmed is refused as well.
        if (tick <= m_confirmed || tick > m_previousTick)
            throw DataError("tick " + std::to_string(tick) + " confirmed");
        Operations operations;
        if (method == WITH_OPERATIONS) operations = readConfirmed(in);
        expectEnd(in);
        // Must run before m_confirmed changes, because the earliest valid tick is derived from the
        // old value.
        checkOrders(tick, operations);
        m_confirmed = tick;
        if (_incomingOperationsCallback) _incomingOperationsCallback(tick, operations);
    } catch (const DataError& error) {
        reportViolation(m_host, error.what());
    } catch (const std::exception& error) {
        // Other errors, including those thrown by the callback, abort the world without accusing
        // the host.
        m_world->_abort(error.what());
    }
}

void JoinSynchronizationModule::checkOrders(int tick, const Operations& confirmed) {
    // The previous confirmation could contain orders up to m_confirmed + 1, so new ones start one
    // tick later. If 20 was confirmed before and 25 is now, orders for the ticks 22 to 26 are
    // valid.
    int earliest = m_confirmed + 2;
    Operations others;
    for (const auto& operation : confirmed) {
        if (operation->tick < earliest || operation->tick > tick + 1)
            throw DataError("an operation for tick " + std::to_string(operation->tick));
        // The ticks of the orders may repeat but not go back.
        earliest = operation->tick;
        // This player's orders must come back unchanged and in the sequence of sending, so
        // comparing with the front is enough.
        if (!m_ownUnconfirmed.empty() &&
            amf::toBytes(*operation) == amf::toBytes(*m_ownUnconfirmed.front())) {
            m_ownUnconfirmed.pop_front();
            continue;
        }
        // What doesn't match the front must belong to another player. An order in this player's
        // name is either invented, changed or out of sequence.
        const Owner* issuer = operation->issuer(*m_world);
        if (!issuer || issuer->_getName() == m_joiner)
            throw DataError(operation->_name() + " that its side has not given");
        others.push_back(operation);
    }
    // Own orders for later ticks may still wait for the next confirmation.
    if (!m_ownUnconfirmed.empty() && m_ownUnconfirmed.front()->tick <= tick + 1)
        throw DataError(m_ownUnconfirmed.front()->_name() + " is missing");
    // Own orders don't count here; those of the other players are counted together.
    if (!addWithinLimit(m_othersBytes, others)) throw DataError("too many orders");
}

}  // namespace qor
