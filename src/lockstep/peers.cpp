#include "lockstep/peers.h"

#include <algorithm>
#include <climits>

#include "base/log.h"
#include "world/core/logical_world.h"
#include "world/core/owner.h"

namespace qor {
namespace {

constexpr Logger logger("controller.SynchronizationModule");

constexpr const char* WITH_OPERATIONS = "_sendReceiveCallback";
constexpr const char* WITHOUT_OPERATIONS = "_noopReceiveCallback";
constexpr const char* HASH_OF_WORLD = "_worldHashCallback";
constexpr int COMPARISONS = 300;           // ticks from one to the next
constexpr int FARTHEST = 1000;             // ticks that somebody may be ahead
constexpr size_t LONGEST_MESSAGE = 32768;  // bytes; a battle takes less than 1024 a second

// A person gives a few orders a second, most of 70 bytes and none of more than 600. So many bytes of one
// peer's orders may wait for their tick, or have had it lately. With more he would fill the world with
// entities, which live until the end, and make the host, who repeats them, say more than the server bears.
constexpr size_t MOST_BYTES = 16 << 10;
constexpr int LATELY = 100;  // ticks

// One order travels as it is, several in a pack.
Operations readOrders(amf::Input& in) {
    const auto read = in.readObject<amf::Record>();
    if (const auto pack = std::dynamic_pointer_cast<OperationsMultiplePack>(read)) return pack->operations;
    const auto one = std::dynamic_pointer_cast<IOperation>(read);
    if (!one) throw DataError("no operation");
    return {one};
}

// Each on its own or, since the wire form allows it, in packs.
Operations readConfirmed(amf::Input& in) {
    Operations confirmed;
    for (int count = in.readCount(); count > 0; --count) {
        const Operations read = readOrders(in);
        confirmed.insert(confirmed.end(), read.begin(), read.end());
    }
    return confirmed;
}

void expectEnd(const amf::Input& in) {
    if (in.left() > 0) throw DataError("there is more than there should be");
}

}  // namespace

BaseSynchronizationModule::BaseSynchronizationModule(IRoomProxy& room, std::string host)
    : m_room(room), m_host(std::move(host)) {
    room._messages(HASH_OF_WORLD).add(*this, &BaseSynchronizationModule::hashReceived);
}

void BaseSynchronizationModule::_ticked(int tick) {
    if (tick == 0 || tick % COMPARISONS != 0) return;
    m_hash = {tick, m_world->hash()};
    m_digest = m_world->digest();
    amf::Output out;
    out.writeInt(tick);
    out.writeLong(m_hash.value);
    m_room._broadcast(HASH_OF_WORLD, out.take());
    for (const auto& [peer, hash] : m_hashes) compare(peer);
}

void BaseSynchronizationModule::hashReceived(const std::string& sender, const std::string&,
                                             const amf::Bytes& payload) {
    if (!isFighting() || !isPeer(sender) || payload.size() != 12) return;
    amf::Input in(payload);
    const int tick = in.readInt();
    m_hashes[sender] = {tick, in.readLong()};
    compare(sender);
}

void BaseSynchronizationModule::compare(const std::string& peer) {
    const Hash& other = m_hashes[peer];
    if (other.tick == m_hash.tick && other.value != m_hash.value)
        m_world->_abort("the world of " + peer + " is another at tick " + std::to_string(other.tick) + "\n" +
                        m_digest);
}

bool BaseSynchronizationModule::mayGive(const std::string& player, const IOperation& order) const {
    const Owner* issuer = order.issuer(*m_world);
    if (issuer && issuer->_getName() == player) return true;
    logger.error("{0} of {1} dropped: it commands {2}", order._name(), player,
                 issuer ? issuer->_getName() : "nobody");
    return false;
}

Operations BaseSynchronizationModule::allowedTo(const std::string& player, const Operations& orders) const {
    Operations allowed;
    std::copy_if(orders.begin(), orders.end(), std::back_inserter(allowed),
                 [&](const auto& order) { return mayGive(player, *order); });
    return allowed;
}

bool BaseSynchronizationModule::isBearable(Backlog& backlog, const Operations& added) const {
    backlog.erase(backlog.begin(), backlog.lower_bound(m_world->_getCurrentTick() - LATELY));
    for (const auto& operation : added) backlog[operation->tick] += amf::toBytes(*operation).size();
    size_t bytes = 0;
    for (const auto& [tick, size] : backlog) bytes += size;
    return bytes <= MOST_BYTES;
}

// A battle that is decided waits for no orders any more, though others may still give some.
bool BaseSynchronizationModule::isFighting() const {
    return m_world && !m_world->_isAborted() && m_world->_getStopTick() < INT_MAX && !m_isRefused;
}

void BaseSynchronizationModule::refuse(const std::string& peer, const std::string& why) {
    logger.error("{0} breaks the rules: {1}", peer, why);
    m_isRefused = true;
    _otherBrokeRules(peer + " breaks the rules: " + why);
}

HostSynchronizationModule::HostSynchronizationModule(IRoomProxy& room, const std::string& host,
                                                     const std::vector<std::string>& members)
    : BaseSynchronizationModule(room, host) {
    for (const std::string& member : members) m_members[member];
    for (const char* const method : {WITH_OPERATIONS, WITHOUT_OPERATIONS})
        room._messages(method).add(*this, &HostSynchronizationModule::received);
}

bool HostSynchronizationModule::_send(int tick, const Operations& operations) {
    const int last = m_members[m_host].lastTick;
    if (tick <= last) throw ArgumentError("tick, already sent at tick #" + std::to_string(last));
    report(m_host, tick, allowedTo(m_host, operations));
    return true;
}

void HostSynchronizationModule::received(const std::string& sender, const std::string& method,
                                         const amf::Bytes& payload) {
    if (!isFighting()) return;
    const auto member = m_members.find(sender);
    if (member == m_members.end() || sender == m_host) {
        logger.error("{0} is no joiner of this game", sender);
        return;
    }
    Operations operations;
    int last = 0;
    try {
        if (payload.size() > LONGEST_MESSAGE) throw DataError("too long a report");
        amf::Input in(payload);
        const int first = in.readInt();
        last = in.readInt();
        if (first != member->second.lastTick + 1 || last < first || last > m_confirmed + FARTHEST)
            throw DataError("a report for the ticks " + std::to_string(first) + " to " +
                            std::to_string(last));
        if (method == WITH_OPERATIONS) operations = readOrders(in);
        expectEnd(in);
        for (const auto& operation : operations)
            if (operation->tick != last + 1 || last < m_world->_getStopTick())
                throw DataError("an operation for another tick");
        if (!isBearable(member->second.backlog, operations)) throw DataError("too many orders");
    } catch (const DataError& error) {
        return refuse(sender, error.what());
    }
    report(sender, last, operations);
}

void HostSynchronizationModule::report(const std::string& sender, int lastTick,
                                       const Operations& operations) {
    m_members[sender].lastTick = lastTick;
    for (const auto& operation : operations) m_unconfirmed[lastTick].push_back({sender, operation});
    resolve();
}

void HostSynchronizationModule::resolve() {
    int slowest = INT_MAX;
    for (const auto& [name, member] : m_members) slowest = std::min(slowest, member.lastTick);
    if (slowest <= m_confirmed) return;
    m_confirmed = slowest;

    // Orders are looked at only now: the host's world has run past the tick in which they were given. What
    // isn't there could still come into being, in the hands of somebody else, before they are carried out.
    Operations confirmed;
    const auto end = m_unconfirmed.upper_bound(m_confirmed);
    for (auto orders = m_unconfirmed.begin(); orders != end; ++orders)
        for (const Order& order : orders->second)
            if (mayGive(order.sender, *order.operation)) confirmed.push_back(order.operation);
    m_unconfirmed.erase(m_unconfirmed.begin(), end);

    amf::Output out;
    out.writeInt(m_confirmed);
    if (!confirmed.empty()) out.writeInt(static_cast<int>(confirmed.size()));
    for (const auto& operation : confirmed) out.writeObject(*operation);
    m_room._broadcast(confirmed.empty() ? WITHOUT_OPERATIONS : WITH_OPERATIONS, out.take());
    if (_incomingOperationsCallback) _incomingOperationsCallback(m_confirmed, confirmed);
}

JoinSynchronizationModule::JoinSynchronizationModule(IRoomProxy& room, std::string host, std::string joiner)
    : BaseSynchronizationModule(room, std::move(host)), m_joiner(std::move(joiner)) {
    for (const char* const method : {WITH_OPERATIONS, WITHOUT_OPERATIONS})
        room._messages(method).add(*this, &JoinSynchronizationModule::received);
}

bool JoinSynchronizationModule::_send(int tick, const Operations& operations) {
    if (tick <= m_previousTick)
        throw ArgumentError("tick, already sent at tick #" + std::to_string(m_previousTick));
    const Operations own = allowedTo(m_joiner, operations);
    amf::Output out;
    out.writeInt(m_previousTick + 1);
    out.writeInt(tick);
    if (own.size() == 1) out.writeObject(*own.front());
    if (own.size() > 1) {
        OperationsMultiplePack pack;
        pack.operations = own;
        out.writeObject(pack);
    }
    try {
        m_room._send(m_host, own.empty() ? WITHOUT_OPERATIONS : WITH_OPERATIONS, out.take());
    } catch (const ArgumentError&) {  // he is away
        return false;
    }
    m_previousTick = tick;
    m_unconfirmed.insert(m_unconfirmed.end(), own.begin(), own.end());
    return true;
}

// The world must not run on without orders that couldn't be read, nor with such as the host made up.
void JoinSynchronizationModule::received(const std::string& sender, const std::string& method,
                                         const amf::Bytes& payload) {
    if (!isFighting() || sender != m_host) return;
    try {
        if (payload.size() > LONGEST_MESSAGE) throw DataError("too long a confirmation");
        amf::Input in(payload);
        const int tick = in.readInt();
        if (tick <= m_confirmed || tick > m_previousTick)
            throw DataError("tick " + std::to_string(tick) + " confirmed");
        Operations operations;
        if (method == WITH_OPERATIONS) operations = readConfirmed(in);
        expectEnd(in);
        checkOrders(tick, operations);
        m_confirmed = tick;
        if (_incomingOperationsCallback) _incomingOperationsCallback(tick, operations);
    } catch (const DataError& error) {
        refuse(m_host, error.what());
    } catch (const std::exception& error) {
        m_world->_abort(error.what());
    }
}

void JoinSynchronizationModule::checkOrders(int tick, const Operations& confirmed) {
    int earliest = m_confirmed + 2;
    Operations others;
    for (const auto& operation : confirmed) {
        if (operation->tick < earliest || operation->tick > tick + 1)
            throw DataError("an operation for tick " + std::to_string(operation->tick));
        earliest = operation->tick;
        if (!m_unconfirmed.empty() && amf::toBytes(*operation) == amf::toBytes(*m_unconfirmed.front())) {
            m_unconfirmed.pop_front();
            continue;
        }
        const Owner* issuer = operation->issuer(*m_world);
        if (!issuer || issuer->_getName() == m_joiner)
            throw DataError(operation->_name() + " that its side has not given");
        others.push_back(operation);
    }
    if (!m_unconfirmed.empty() && m_unconfirmed.front()->tick <= tick + 1)
        throw DataError(m_unconfirmed.front()->_name() + " is missing");
    if (!isBearable(m_backlog, others)) throw DataError("too many orders");
}

}  // namespace qor
