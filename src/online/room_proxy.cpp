/*
 * Connects a player with the others in a room, through one server connection and one
 * `ClientConnector` for each other client. The server's user list and its calls add and remove
 * clients; other calls go to the connector of the client they name. Connectors get back to the
 * server through `relay`, or open a direct link with `openDirectLink`. `m_server` exists from
 * `_connect` until `onClosed`.
 */
#include "online/room_proxy.h"

#include "base/log.h"
#include "messages/build_mode.h"
#include "messages/encoding.h"

namespace qor {
namespace {

constexpr Logger logger("online.RoomProxyV4");

}  // namespace

RoomProxyV4::RoomProxyV4(Network& network) : m_network(network), m_session(randomId(8)) {}

void RoomProxyV4::detach() {
    // Remove the listeners before disconnecting, so that signals emitted while closing no longer
    // reach them.
    _connected.removeAll();
    _disconnected.removeAll();
    _clientAdded.removeAll();
    _clientRemoved.removeAll();
    forgetListeners();
    _disconnect();
    Releasable::detach();
}

void RoomProxyV4::_connect(const std::string& game, const std::string& nearClientId,
                           const std::string& ticket) {
    if (m_server) throw IllegalOperationError("the room is already connected");
    m_nearClientId = nearClientId;
    m_server = std::make_unique<NetConnection2>(m_network);
    m_server->_connected.add(*this, &RoomProxyV4::onConnected);
    m_server->_closed.add(*this, &RoomProxyV4::onClosed);
    m_server->_receivedCall.add(*this, &RoomProxyV4::onCall);
    m_server->_connect(buildMode().rooms + game + "/", nearClientId, ticket);
}

void RoomProxyV4::_disconnect() {
    if (!m_server) return;
    // This must come before closing: without `m_server`, `relay` drops what a connector hands it.
    for (auto& [client, connector] : m_connectors) connector.relayUnconfirmed();
    m_server->_close();
}

void RoomProxyV4::onConnected() {
    // The answer arrives in a later message, so listeners of `_connected` run before the listed
    // clients are added.
    m_server->_send(RoomMethod::USER_LIST, {}, [this](const amf::Value& list) {
        for (const amf::Value& client : amf::toList(list)) addClient(client.toText());
    });
    _connected();
}

void RoomProxyV4::onClosed() {
    // Read the status first, as it is lost with the connection. Listeners of `_disconnected` then
    // find `m_server` null, and hear of the removed clients only afterwards.
    m_refusal = m_server->_refusal();
    m_server.reset();
    _disconnected();
    for (const auto& [client, connector] : m_connectors) removeClient(client);
}

void RoomProxyV4::onCall(const std::string& method, const std::vector<amf::Value>& fields) {
    try {
        const std::string& client = fields.empty() ? "" : fields[0].toText();
        if (method == RoomMethod::CLIENT_ADDED)
            addClient(client);
        else if (method == RoomMethod::CLIENT_REMOVED)
            removeClient(client);
        else if (!client.empty())
            connector(client).receive(method, {fields.begin() + 1, fields.end()});
    } catch (const DataError& error) {
        logger.warn("refused a call of {0}: {1}", method, error.what());
    }
}

ClientConnector& RoomProxyV4::connector(const std::string& client) {
    // Creates a connector only for a new name. Connectors are never erased here, not even by
    // `removeClient`, so loops over the map may call it, and a returning client gets its old
    // connector.
    return m_connectors.try_emplace(client, *this, client, m_session).first->second;
}

void RoomProxyV4::addClient(const std::string& client) {
    if (client != m_nearClientId) connector(client)._connect();
}

void RoomProxyV4::removeClient(const std::string& client) {
    const auto connector = m_connectors.find(client);
    // Ignores clients that are unknown or not connected, so `_clientRemoved` isn't emitted for
    // them.
    if (connector == m_connectors.end() || !connector->second._isConnected()) return;
    connector->second._close();
    _clientRemoved(client);
}

void RoomProxyV4::_speakDirectly(const std::string& client) { connector(client).connectDirectly(); }

bool RoomProxyV4::isDirect(const std::string& client) const {
    const auto connector = m_connectors.find(client);
    return connector != m_connectors.end() && connector->second.isDirect();
}

std::unique_ptr<IDirectLink> RoomProxyV4::openDirectLink(IDirectLink::ICallbacks& callbacks) {
    return m_server ? std::make_unique<DirectLink>(m_network, m_server->addresses(), callbacks) : nullptr;
}

void RoomProxyV4::relay(const std::string& client, const char* method, std::vector<amf::Value> fields) {
    if (!m_server) return;
    // With the method that `NetConnection2::_send` puts in front, a field x is sent as method, own
    // id, receiver, x.
    fields.insert(fields.begin(), {m_nearClientId, client});
    m_server->_send(method, std::move(fields));
}

void RoomProxyV4::_send(const std::string& farClientId, const std::string& method,
                        const amf::Bytes& payload) {
    // Looks the client up without `connector()`, which would create an entry for an unknown id
    // instead of failing.
    const auto client = m_connectors.find(farClientId);
    if (client == m_connectors.end() || !client->second._isConnected())
        throw ArgumentError("farClientId " + farClientId + " is not connected");
    client->second._send(method, payload);
}

void RoomProxyV4::_broadcast(const std::string& method, const amf::Bytes& payload) {
    for (auto& [name, connector] : m_connectors) connector._send(method, payload);
}

void RoomProxyV4::_askServer(std::function<void()> answered) {
    // The list is ignored; only the arrival of an answer counts. If the connection closes first,
    // `answered` is never called, because the pending handlers are cleared.
    if (m_server) m_server->_send(RoomMethod::USER_LIST, {}, [=](const amf::Value&) { answered(); });
}

}  // namespace qor
