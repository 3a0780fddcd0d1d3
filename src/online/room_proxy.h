#pragma once

#include <map>
#include <memory>
#include <string>

#include "base/release.h"
#include "lockstep/room.h"
#include "online/client_connector.h"
#include "online/network.h"

namespace qor {

// The room of a game, as one of its members stands in it. Clients are known by their players' names.
class RoomProxyV4 : public IRoomProxy, public Releasable, public ClientConnector::IWays {
public:
    explicit RoomProxyV4(Network& network);
    ~RoomProxyV4() override { invalidate(); }
    void detach() override;

    // Told by `_connected` or `_disconnected`. Once disconnected, it may connect again to the same game: what
    // the members have missed from each other is then sent again.
    void _connect(const std::string& game, const std::string& nearClientId, const std::string& ticket);
    void _disconnect();
    bool _isConnected() const { return m_server && m_server->_isConnected(); }
    int _refusal() const { return m_refusal; }  // why it was disconnected, as in NetConnection2

    // Past the server while he is there, if both want it and their routers allow it.
    void _speakDirectly(const std::string& client);
    bool isDirect(const std::string& client) const;

    void _send(const std::string& farClientId, const std::string& method, const amf::Bytes& payload) override;
    void _broadcast(const std::string& method, const amf::Bytes& payload) override;
    void _askServer(std::function<void()> answered) override;

    Signal<> _connected, _disconnected;
    Signal<const std::string&> _clientAdded, _clientRemoved;

private:
    void opened();
    void closed();
    void called(const std::string& method, const std::vector<amf::Value>& fields);
    void add(const std::string& client);
    void remove(const std::string& client);
    ClientConnector& connector(const std::string& client);

    void relay(const std::string& client, const char* method, std::vector<amf::Value> fields) override;
    std::unique_ptr<IDirectLink> openDirectLink(IDirectLink::IUser& user) override;
    void connected(const std::string& client) override { _clientAdded(client); }
    void received(const std::string& client, const std::string& method, const amf::Bytes& payload) override {
        _messageReceived(client, method, payload);
    }

    Network& m_network;
    const std::string m_session;
    std::string m_nearClientId;
    std::unique_ptr<NetConnection2> m_server;
    int m_refusal = 0;
    std::map<std::string, ClientConnector> m_connectors;
};

}  // namespace qor
