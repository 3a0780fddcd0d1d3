#include "lockstep/peers.h"

#include <algorithm>

#include "base/log.h"
#include "world/core/logical_world.h"
#include "world/core/owner.h"

namespace qor {
namespace {

const Logger logger("controller.SynchronizationModule");

constexpr const char* WITH_OPERATIONS = "_sendReceiveCallback";
constexpr const char* WITHOUT_OPERATIONS = "_noopReceiveCallback";
constexpr int LONGEST_REPORT = 1000;  // ticks

// Each stands alone in its message.
void append(amf::Output& out, const amf::Record& record) {
    for (const uint8_t byte : amf::toBytes(record)) out.writeByte(byte);
}

// One after the other, each on its own.
class Reader {
public:
    explicit Reader(const amf::Bytes& payload) : m_rest(payload) {}

    int number() {
        amf::Input in(m_rest);
        const int value = in.readInt();
        m_rest = m_rest.last(in.left());
        return value;
    }
    template <class T>
    std::shared_ptr<T> object() {
        amf::Input in(m_rest);
        auto read = in.readObject<T>();
        m_rest = m_rest.last(in.left());
        return read;
    }
    void end() const {
        if (!m_rest.empty()) throw DataError("there is more than there should be");
    }

private:
    std::span<const uint8_t> m_rest;
};

// One order travels as it is, several in a pack.
Operations readReported(Reader& in) {
    const auto read = in.object<amf::Record>();
    if (const auto pack = std::dynamic_pointer_cast<OperationsMultiplePack>(read)) return pack->operations;
    const auto one = std::dynamic_pointer_cast<IOperation>(read);
    if (!one) throw DataError("no operation");
    return {one};
}

}  // namespace

HostSynchronizationModule::HostSynchronizationModule(IRoomProxy& room, const std::string& host,
                                                     const std::vector<std::string>& members)
    : m_room(room), m_host(host) {
    for (const std::string& member : members) m_lastTicks[member] = -1;
    room._messageReceived.add(*this, &HostSynchronizationModule::received);
}

bool HostSynchronizationModule::_send(int tick, const Operations& operations) {
    const int last = m_lastTicks[m_host];
    if (tick <= last) throw ArgumentError("tick, already sent at tick #" + std::to_string(last));
    report(m_host, tick, operations);
    return true;
}

void HostSynchronizationModule::received(const std::string& sender, const std::string& method,
                                         const amf::Bytes& payload) {
    if (method != WITH_OPERATIONS && method != WITHOUT_OPERATIONS) return;
    try {
        const auto member = m_lastTicks.find(sender);
        if (member == m_lastTicks.end() || sender == m_host) throw DataError("not a joiner of this game");
        Reader in(payload);
        const int first = in.number(), last = in.number();
        if (first != member->second + 1 || last < first || last - first >= LONGEST_REPORT)
            throw DataError("a report for the ticks " + std::to_string(first) + " to " +
                            std::to_string(last));
        Operations operations;
        if (method == WITH_OPERATIONS) operations = readReported(in);
        in.end();
        for (const auto& operation : operations)
            if (operation->tick != last + 1) throw DataError("an operation for another tick");
        report(sender, last, operations);
    } catch (const DataError& error) {
        logger.error("report of {0} dropped: {1}", sender, error.what());
    }
}

void HostSynchronizationModule::report(const std::string& sender, int lastTick,
                                       const Operations& operations) {
    m_lastTicks[sender] = lastTick;
    for (const auto& operation : operations) m_unconfirmed[lastTick].push_back({sender, operation});
    resolve();
}

void HostSynchronizationModule::resolve() {
    const auto slowest = std::min_element(m_lastTicks.begin(), m_lastTicks.end(),
                                          [](const auto& a, const auto& b) { return a.second < b.second; });
    if (slowest->second <= m_confirmed) return;
    m_confirmed = slowest->second;

    Operations confirmed;
    const auto end = m_unconfirmed.upper_bound(m_confirmed);
    for (auto orders = m_unconfirmed.begin(); orders != end; ++orders)
        for (const Order& order : orders->second)
            if (mayGive(order)) confirmed.push_back(order.operation);
    m_unconfirmed.erase(m_unconfirmed.begin(), end);

    amf::Output out;
    out.writeInt(m_confirmed);
    if (!confirmed.empty()) out.writeInt(static_cast<int>(confirmed.size()));
    for (const auto& operation : confirmed) append(out, *operation);
    m_room._broadcast(confirmed.empty() ? WITHOUT_OPERATIONS : WITH_OPERATIONS, out.take());
    if (_incomingOperationsCallback) _incomingOperationsCallback(m_confirmed, confirmed);
}

// What an honest order names is there by now: the host's world has run past the tick in which it was given.
// What isn't could still come into being, in the hands of somebody else, before the order is carried out.
bool HostSynchronizationModule::mayGive(const Order& order) const {
    if (!m_world) return true;
    const Owner* issuer = order.operation->issuer(*m_world);
    if (issuer && issuer->_getName() == order.sender) return true;
    logger.error("{0} of {1} dropped: it commands {2}", order.operation->_name(), order.sender,
                 issuer ? issuer->_getName() : "nobody");
    return false;
}

JoinSynchronizationModule::JoinSynchronizationModule(IRoomProxy& room, std::string host)
    : m_room(room), m_host(std::move(host)) {
    room._messageReceived.add(*this, &JoinSynchronizationModule::received);
}

bool JoinSynchronizationModule::_send(int tick, const Operations& operations) {
    if (tick <= m_previousTick)
        throw ArgumentError("tick, already sent at tick #" + std::to_string(m_previousTick));
    amf::Output out;
    out.writeInt(m_previousTick + 1);
    out.writeInt(tick);
    if (operations.size() == 1) append(out, *operations.front());
    if (operations.size() > 1) {
        OperationsMultiplePack pack;
        pack.operations = operations;
        append(out, pack);
    }
    try {
        m_room._send(m_host, operations.empty() ? WITHOUT_OPERATIONS : WITH_OPERATIONS, out.take());
    } catch (const ArgumentError& away) {
        logger.warn("{0}", away.what());
        return false;
    }
    m_previousTick = tick;
    return true;
}

void JoinSynchronizationModule::received(const std::string& sender, const std::string& method,
                                         const amf::Bytes& payload) {
    if (sender != m_host || m_lostTrack || (method != WITH_OPERATIONS && method != WITHOUT_OPERATIONS))
        return;
    Operations operations;
    int tick = 0;
    try {
        Reader in(payload);
        tick = in.number();
        if (tick <= m_confirmed || tick > m_previousTick)
            throw DataError("tick " + std::to_string(tick) + " confirmed");
        int count = method == WITH_OPERATIONS ? in.number() : 0;
        if (count < 0) throw DataError("less than no operations");
        while (count-- > 0) operations.push_back(in.object<IOperation>());
        in.end();
        int earliest = m_confirmed + 2;
        for (const auto& operation : operations) {
            if (operation->tick < earliest || operation->tick > tick + 1)
                throw DataError("an operation for tick " + std::to_string(operation->tick));
            earliest = operation->tick;
        }
    } catch (const DataError& error) {
        logger.error("confirmation not understood, the battle waits: {0}", error.what());
        m_lostTrack = true;
        return;
    }
    m_confirmed = tick;
    if (_incomingOperationsCallback) _incomingOperationsCallback(tick, operations);
}

}  // namespace qor
