#pragma once

#include <map>
#include <memory>
#include <string>

#include "base/release.h"
#include "lockstep/room.h"
#include "online/client_connector.h"
#include "online/network.h"

namespace qor {

// This player's connection to a game's room on the server. The client id of each player is their name.
class RoomProxyV4 : public IRoomProxy, public Releasable, public ClientConnector::IRoom {
public:
    explicit RoomProxyV4(Network& network);
    ~RoomProxyV4() override { invalidate(); }
    void detach() override;

    // Emits `_connected`, or `_disconnected` if it fails. Can be called again for the same game after a
    // disconnection: missed messages are then sent again.
    void _connect(const std::string& game, const std::string& nearClientId, const std::string& ticket);
    void _disconnect();
    bool _isConnected() const { return m_server && m_server->_isConnected(); }
    // The HTTP status if the server has refused the connection, else 0.
    int _refusal() const { return m_refusal; }

    // Sends messages directly to this client from now on, if the routers allow it. The client's game must
    // call this function too.
    void _speakDirectly(const std::string& client);
    bool isDirect(const std::string& client) const;

    void _send(const std::string& farClientId, const std::string& method, const amf::Bytes& payload) override;
    void _broadcast(const std::string& method, const amf::Bytes& payload) override;
    void _askServer(std::function<void()> answered) override;

    Signal<> _connected, _disconnected;
    Signal<const std::string&> _clientAdded, _clientRemoved;

private:
    void onConnected();
    void onClosed();
    void onCall(const std::string& method, const std::vector<amf::Value>& fields);
    void addClient(const std::string& client);
    void removeClient(const std::string& client);
    ClientConnector& connector(const std::string& client);

    void relay(const std::string& client, const char* method, std::vector<amf::Value> fields) override;
    std::unique_ptr<IDirectLink> openDirectLink(IDirectLink::ICallbacks& callbacks) override;
    void connected(const std::string& client) override { _clientAdded(client); }
    void received(const std::string& client, const std::string& method, const amf::Bytes& payload) override {
        _messageReceived(client, method, payload);
    }

    Network& m_network;
    const std::string m_session;
    std::string m_nearClientId;
    std::unique_ptr<NetConnection2> m_server;  // null while disconnected
    int m_refusal = 0;
    std::map<std::string, ClientConnector> m_connectors;  // key: client id; kept when the client leaves
};

}  // namespace qor
