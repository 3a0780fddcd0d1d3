#include "online/client_connector.h"

#include "base/amf/input.h"
#include "base/amf/output.h"
#include "base/signal.h"
#include "messages/room.h"

namespace qor {
namespace {

using namespace RoomMethod;

// Each sent message also confirms all received ones. If none is sent, a separate confirmation follows after
// this number of received messages.
constexpr int CONFIRMATION_INTERVAL = 16;

constexpr int MAX_EARLY = 10000;  // messages that have arrived out of order
constexpr size_t MAX_EARLY_BYTES = 1 << 20;

// If a room member leaves this many messages unconfirmed, they are all discarded. This can't happen in a
// battle, because it stops while a player is disconnected.
constexpr size_t MAX_UNCONFIRMED = 1000;

// The direct link is closed if the peer sends more than MAX_UNSOLICITED messages, plus MAX_PER_OWN_MESSAGE
// for each message of this player (battles need at most 2). Confirming so many through the server could
// exceed its rate limit.
constexpr int MAX_UNSOLICITED = 300, MAX_PER_OWN_MESSAGE = 10;

// A message that isn't confirmed within this time is sent through the server too.
constexpr std::chrono::milliseconds DIRECT_TIMEOUT{500};

}  // namespace

void ClientConnector::_connect() { m_room.relay(m_client, GREETING, {m_session, m_delivered}); }

void ClientConnector::_close() {
    m_isConnected = false;
    m_direct.reset();
    for (Message& message : m_unconfirmed) message.isRelayed = false;
    m_resent += m_unconfirmed.size();
    if (m_resent > MAX_UNCONFIRMED) forgetPeer();  // the peer keeps reconnecting without confirming anything
}

void ClientConnector::forgetPeer() {
    m_peerSession.clear();
    m_unconfirmed.clear();
}

void ClientConnector::connectDirectly() {
    if (m_isConnected) m_direct = m_room.openDirectLink(*this);
}

void ClientConnector::_send(const std::string& method, const amf::Bytes& payload) {
    if (m_unconfirmed.size() == MAX_UNCONFIRMED) forgetPeer();
    if (m_peerSession.empty()) return;
    m_unconfirmed.push_back({method, std::make_shared<amf::ByteArray>(payload)});
    if (!m_isConnected) return;
    const int number = m_confirmed + static_cast<int>(m_unconfirmed.size());
    if (isDirect()) m_direct->sendNow();
    if (m_lastSentDirectly < number) relay(number, m_unconfirmed.back());
}

void ClientConnector::relayUnconfirmed() {
    if (!m_isConnected) return;
    int number = m_confirmed;
    for (Message& message : m_unconfirmed)
        if (++number; !message.isRelayed) relay(number, message);
}

void ClientConnector::relay(int number, Message& message) {
    message.isRelayed = true;
    m_acknowledged = m_delivered;
    m_room.relay(m_client, MESSAGE, {number, message.method, message.payload, m_delivered});
}

void ClientConnector::receive(const std::string& method, const std::vector<amf::Value>& fields) {
    const auto field = [&](size_t i) -> const amf::Value& {
        if (i >= fields.size()) throw DataError("a field is missing");
        return fields[i];
    };
    if (method == GREETING || method == GREETING_BACK) {
        if (m_isConnected) return;  // a second greeting must not reset the message numbers
        greeted(field(0).toText(), field(1).toInt());
        m_isConnected = true;
        if (method == GREETING) m_room.relay(m_client, GREETING_BACK, {m_session, m_delivered});
        relayUnconfirmed();
        m_room.connected(m_client);
    } else if (m_peerSession.empty()) {
        // This message was meant for an earlier member with the same name, or forgetPeer() was called.
        return;
    } else if (method == MESSAGE) {
        const auto payload = field(2).object<amf::ByteArray>();
        if (!payload) throw DataError("a message has no payload");
        confirmed(field(3).toInt());
        deliver(field(0).toInt(), {field(1).toText(), payload});
    } else if (method == CONFIRMATION) {
        confirmed(field(0).toInt());
    } else if (method == INVITATION && m_direct) {
        m_direct->acceptInvitation(field(0).toText());
    }
}

void ClientConnector::sendInvitation(const std::string& invitation) {
    m_room.relay(m_client, INVITATION, {invitation});
}

// Writes as many unconfirmed messages as fit. If one is too long for a datagram, it and all later ones go
// through the server until the peer has confirmed it.
amf::Bytes ClientConnector::writePacket() {
    if (!m_unconfirmed.empty() && Clock::now() - m_unconfirmed.front().created > DIRECT_TIMEOUT)
        relayUnconfirmed();
    m_acknowledged = m_delivered;
    m_lastSentDirectly = m_confirmed;
    amf::Output out;
    out.writeInt(m_delivered);
    out.writeInt(m_confirmed);
    for (const Message& message : m_unconfirmed) {
        const amf::Bytes& bytes = message.payload->bytes;
        if (out.bytes().size() + message.size() + 4 > IDirectLink::MAX_PACKET) break;
        out.writeText(message.method);
        out.writeShort(static_cast<uint16_t>(bytes.size()));
        out.writeRaw(bytes.data(), bytes.size());
        ++m_lastSentDirectly;
    }
    return out.take();
}

void ClientConnector::readPacket(const amf::Bytes& packet) {
    amf::Input in(packet);
    confirmed(in.readInt());
    for (int number = in.readInt() + 1; in.bytesLeft() > 0 && m_isConnected; ++number) {
        std::string method = in.readText();
        const auto payload = in.readRaw(in.readShort());
        deliver(number, {std::move(method),
                         std::make_shared<amf::ByteArray>(amf::Bytes(payload.begin(), payload.end()))});
    }
    const int sent = m_confirmed + static_cast<int>(m_unconfirmed.size());
    if (m_delivered <= MAX_UNSOLICITED + MAX_PER_OWN_MESSAGE * sent) return;
    m_direct.reset();  // the peer has sent too much: now it must use the server, which limits its rate
    relayUnconfirmed();
}

void ClientConnector::greeted(const std::string& session, int delivered) {
    if (session.empty()) throw DataError("a greeting has no session");
    if (session != m_peerSession) {
        m_peerSession = session;
        m_confirmed = m_delivered = m_acknowledged = m_lastSentDirectly = 0;
        m_unconfirmed.clear();
        m_early.clear();
        m_earlyBytes = 0;
    }
    confirmed(delivered);
}

void ClientConnector::confirmed(int number) {
    for (; m_confirmed < number && !m_unconfirmed.empty(); ++m_confirmed) m_unconfirmed.pop_front();
}

void ClientConnector::deliver(int number, Message message) {
    if (number <= m_delivered || m_early.contains(number)) return;  // a duplicate
    const bool isNext = number == m_delivered + 1;
    if (!isNext && (number > m_delivered + MAX_EARLY || m_earlyBytes + message.size() > MAX_EARLY_BYTES))
        throw DataError("too many messages out of order");
    m_earlyBytes += message.size();
    m_early.emplace(number, std::move(message));
    while (!m_early.empty() && m_early.begin()->first == m_delivered + 1) {
        const auto next = m_early.extract(m_early.begin());
        ++m_delivered;
        m_earlyBytes -= next.mapped().size();
        callSafely([&] { m_room.received(m_client, next.mapped().method, next.mapped().payload->bytes); });
    }
    if (m_delivered < m_acknowledged + CONFIRMATION_INTERVAL) return;
    m_acknowledged = m_delivered;
    m_room.relay(m_client, CONFIRMATION, {m_delivered});
}

}  // namespace qor
