#include "online/client_connector.h"

#include "base/signal.h"

namespace qor {
namespace {

constexpr const char* MESSAGE = "REQUEST_RELAY_CALLBACK";
constexpr const char* CONFIRMATION = "REQUEST_ACK_CALLBACK";
constexpr const char* GREETING = "REQUEST_HANDSHAKEREQUEST_CALLBACK";
constexpr const char* GREETING_BACK = "REQUEST_HANDSHAKE_CALLBACK";

// Each message confirms those that came before it. Who has nothing to say confirms them so many at a time.
constexpr int UNTOLD = 16;
constexpr int MOST_EARLY = 10000;

}  // namespace

void ClientConnector::_connect() { m_ways.relay(m_client, GREETING, {m_session, m_delivered}); }

void ClientConnector::_send(const std::string& method, const amf::Bytes& payload) {
    if (m_farSession.empty()) return;
    m_unconfirmed.push_back({method, std::make_shared<amf::ByteArray>(payload)});
    if (m_isConnected) pass(m_confirmed + static_cast<int>(m_unconfirmed.size()), m_unconfirmed.back());
}

void ClientConnector::pass(int index, const Message& message) {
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
        meet(field(0).toText(), field(1).toInt());
        if (method == GREETING) m_ways.relay(m_client, GREETING_BACK, {m_session, m_delivered});
        if (std::exchange(m_isConnected, true)) return;
        for (size_t i = 0; i < m_unconfirmed.size(); ++i)
            pass(m_confirmed + 1 + static_cast<int>(i), m_unconfirmed[i]);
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
    }
}

void ClientConnector::meet(const std::string& session, int delivered) {
    if (session.empty()) throw DataError("a greeting of nobody");
    if (session != m_farSession) {
        m_farSession = session;
        m_confirmed = m_delivered = m_told = 0;
        m_unconfirmed.clear();
        m_early.clear();
    }
    confirmed(delivered);
}

void ClientConnector::confirmed(int index) {
    for (; m_confirmed < index && !m_unconfirmed.empty(); ++m_confirmed) m_unconfirmed.pop_front();
}

void ClientConnector::arrived(int index, Message message) {
    if (index <= m_delivered) return;  // sent again, but not lost
    if (index > m_delivered + MOST_EARLY) throw DataError("a message from far ahead");
    m_early.emplace(index, std::move(message));
    while (!m_early.empty() && m_early.begin()->first == m_delivered + 1) {
        const auto next = m_early.extract(m_early.begin());
        ++m_delivered;
        guarded([&] { m_ways.received(m_client, next.mapped().method, next.mapped().payload->bytes); });
    }
    if (m_delivered < m_told + UNTOLD) return;
    m_told = m_delivered;
    m_ways.relay(m_client, CONFIRMATION, {m_delivered});
}

}  // namespace qor
