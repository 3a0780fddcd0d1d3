#include "online/client_connector.h"

#include "base/amf/input.h"
#include "base/amf/output.h"
#include "base/signal.h"
#include "messages/room.h"

namespace qor {
namespace {

using namespace RoomMethod;

// Each message confirms those that came before it. Who has nothing to say confirms them so many at a time.
constexpr int UNTOLD = 16;
constexpr int MOST_EARLY = 10000;
constexpr size_t MOST_EARLY_BYTES = 1 << 20;

// No battle goes on so long without one who fights in it. But others may have looked in.
constexpr size_t MOST_UNCONFIRMED = 1000;

// In a battle one says at most twice as many as the other. Who says far more would bury him.
constexpr int MOST_UNASKED = 300, MOST_FOR_EACH = 10;

// Past the server nothing should take longer, there and back.
constexpr std::chrono::milliseconds SLOW{500};

}  // namespace

void ClientConnector::_connect() { m_ways.relay(m_client, GREETING, {m_session, m_delivered}); }

void ClientConnector::_close() {
    m_isConnected = false;
    m_direct.reset();
    for (Message& message : m_unconfirmed) message.isPassed = false;  // it may have got lost
    m_repeated += m_unconfirmed.size();
    if (m_repeated > MOST_UNCONFIRMED) forget();  // he comes and goes, and takes nothing
}

void ClientConnector::forget() {
    m_farSession.clear();
    m_unconfirmed.clear();
}

void ClientConnector::speakDirectly() {
    if (m_isConnected) m_direct = m_ways.openDirectLink(*this);
}

void ClientConnector::_send(const std::string& method, const amf::Bytes& payload) {
    if (m_unconfirmed.size() == MOST_UNCONFIRMED) forget();
    if (m_farSession.empty()) return;
    m_unconfirmed.push_back({method, std::make_shared<amf::ByteArray>(payload)});
    if (!m_isConnected) return;
    const int index = m_confirmed + static_cast<int>(m_unconfirmed.size());
    if (isDirect()) m_direct->speak();
    if (m_said < index) pass(index, m_unconfirmed.back());
}

void ClientConnector::passAll() {
    if (!m_isConnected) return;
    int index = m_confirmed;
    for (Message& message : m_unconfirmed)
        if (++index; !message.isPassed) pass(index, message);
}

void ClientConnector::pass(int index, Message& message) {
    message.isPassed = true;
    m_told = m_delivered;
    m_ways.relay(m_client, MESSAGE, {index, message.method, message.payload, m_delivered});
}

// The server keeps the order: whatever he says, he has greeted before.
void ClientConnector::receive(const std::string& method, const std::vector<amf::Value>& fields) {
    const auto field = [&](size_t i) -> const amf::Value& {
        if (i >= fields.size()) throw DataError("a call without all its fields");
        return fields[i];
    };
    if (method == GREETING || method == GREETING_BACK) {
        if (m_isConnected) return;  // he has greeted already, or would make us forget what he has said
        meet(field(0).toText(), field(1).toInt());
        m_isConnected = true;
        if (method == GREETING) m_ways.relay(m_client, GREETING_BACK, {m_session, m_delivered});
        passAll();
        m_ways.connected(m_client);
    } else if (m_farSession.empty()) {
        return;  // meant for somebody who bore this name before
    } else if (method == MESSAGE) {
        const auto payload = field(2).object<amf::ByteArray>();
        if (!payload) throw DataError("a message without its content");
        confirmed(field(3).toInt());
        arrived(field(0).toInt(), {field(1).toText(), payload});
    } else if (method == CONFIRMATION) {
        confirmed(field(0).toInt());
    } else if (method == INVITATION && m_direct) {
        m_direct->accept(field(0).toText());
    }
}

void ClientConnector::invite(const std::string& invitation) {
    m_ways.relay(m_client, INVITATION, {invitation});
}

// What he hasn't confirmed, as far as there is room. Behind a message that is too long for a datagram, all go
// through the server until he has it.
amf::Bytes ClientConnector::say() {
    if (!m_unconfirmed.empty() && Clock::now() - m_unconfirmed.front().since > SLOW) passAll();
    m_told = m_delivered;
    m_said = m_confirmed;
    amf::Output out;
    out.writeInt(m_delivered);
    out.writeInt(m_confirmed);
    for (const Message& message : m_unconfirmed) {
        const amf::Bytes& bytes = message.payload->bytes;
        if (out.bytes().size() + message.size() + 4 > IDirectLink::MOST) break;
        out.writeText(message.method);
        out.writeShort(static_cast<uint16_t>(bytes.size()));
        out.writeRaw(bytes.data(), bytes.size());
        ++m_said;
    }
    return out.take();
}

void ClientConnector::hear(const amf::Bytes& said) {
    amf::Input in(said);
    confirmed(in.readInt());
    for (int index = in.readInt() + 1; in.bytesLeft() > 0 && m_isConnected; ++index) {
        std::string method = in.readText();
        const auto payload = in.readRaw(in.readShort());
        arrived(index, {std::move(method),
                        std::make_shared<amf::ByteArray>(amf::Bytes(payload.begin(), payload.end()))});
    }
    const int sent = m_confirmed + static_cast<int>(m_unconfirmed.size());
    if (m_delivered <= MOST_UNASKED + MOST_FOR_EACH * sent) return;
    m_direct.reset();  // the server lets nobody say so much
    passAll();
}

void ClientConnector::meet(const std::string& session, int delivered) {
    if (session.empty()) throw DataError("a greeting of nobody");
    if (session != m_farSession) {
        m_farSession = session;
        m_confirmed = m_delivered = m_told = m_said = 0;
        m_unconfirmed.clear();
        m_early.clear();
        m_earlyBytes = 0;
    }
    confirmed(delivered);
}

void ClientConnector::confirmed(int index) {
    for (; m_confirmed < index && !m_unconfirmed.empty(); ++m_confirmed) m_unconfirmed.pop_front();
}

void ClientConnector::arrived(int index, Message message) {
    if (index <= m_delivered || m_early.contains(index)) return;  // sent again, but not lost
    const bool isDue = index == m_delivered + 1;
    if (!isDue && (index > m_delivered + MOST_EARLY || m_earlyBytes + message.size() > MOST_EARLY_BYTES))
        throw DataError("more than can wait for what comes before it");
    m_earlyBytes += message.size();
    m_early.emplace(index, std::move(message));
    while (!m_early.empty() && m_early.begin()->first == m_delivered + 1) {
        const auto next = m_early.extract(m_early.begin());
        ++m_delivered;
        m_earlyBytes -= next.mapped().size();
        callSafely([&] { m_ways.received(m_client, next.mapped().method, next.mapped().payload->bytes); });
    }
    if (m_delivered < m_told + UNTOLD) return;
    m_told = m_delivered;
    m_ways.relay(m_client, CONFIRMATION, {m_delivered});
}

}  // namespace qor
