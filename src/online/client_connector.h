#pragma once

#include <chrono>
#include <deque>
#include <functional>
#include <map>
#include <string>

#include "base/amf/record.h"
#include "online/direct_link.h"

namespace qor {

// Exchanges messages with one other member of the room, called the peer. Each message arrives once and in
// order, even if a connection breaks meanwhile.
class ClientConnector : public IDirectLink::ICallbacks {
public:
    // This player's connection to the room. `connected` and `received` are called when another player has
    // connected or sent a message.
    struct IRoom {
        virtual ~IRoom() = default;
        // Calls a method of another player's game through the server.
        virtual void relay(const std::string& client, const char* method, std::vector<amf::Value> fields) = 0;
        virtual std::unique_ptr<IDirectLink> openDirectLink(IDirectLink::ICallbacks& callbacks) = 0;
        virtual void connected(const std::string& client) = 0;
        virtual void received(const std::string& client, const std::string& method,
                              const amf::Bytes& payload) = 0;
    };

    // `client` is the peer's name. `session` is a random id that distinguishes the local player from an
    // earlier member with the same name.
    ClientConnector(IRoom& room, std::string client, const std::string& session)
        : m_room(room), m_client(std::move(client)), m_session(session) {}

    void _connect();  // call when the peer has entered the room
    void _close();    // call when the peer has left the room
    bool _isConnected() const { return m_isConnected; }

    // Sends messages directly to the peer from now on, if the routers allow it. The peer must call this
    // function too.
    void connectDirectly();
    bool isDirect() const { return m_direct && m_direct->isUp(); }

    // If the peer has lost its connection, the message waits for its return. It is discarded if the peer was
    // never connected, or has missed too many messages.
    void _send(const std::string& method, const amf::Bytes& payload);

    // Sends all unconfirmed messages through the server, in case their datagrams got lost. Call this before
    // leaving the room.
    void relayUnconfirmed();

    // Handles a call that the peer has sent through the server. Throws DataError if it is invalid.
    void receive(const std::string& method, const std::vector<amf::Value>& fields);

private:
    using Clock = std::chrono::steady_clock;
    struct Message {
        std::string method;
        std::shared_ptr<amf::ByteArray> payload;
        bool isRelayed = false;  // has been sent through the server since the peer last connected
        Clock::time_point created = Clock::now();

        size_t size() const { return method.size() + payload->bytes.size(); }
    };

    void greeted(const std::string& session, int delivered);
    void forgetPeer();
    void relay(int number, Message& message);
    void confirmed(int number);
    void deliver(int number, Message message);

    void sendInvitation(const std::string& invitation) override;
    amf::Bytes writePacket() override;
    void readPacket(const amf::Bytes& packet) override;
    void linkLost() override { relayUnconfirmed(); }

    IRoom& m_room;
    const std::string m_client, m_session;
    std::string m_peerSession;  // if empty, messages to the peer are discarded
    bool m_isConnected = false;

    // Messages are numbered from 1, separately in each direction.
    int m_confirmed = 0;  // number of the last sent message that the peer has confirmed
    std::deque<Message> m_unconfirmed;
    size_t m_resent = 0;             // how many messages were sent again because the peer had disconnected
    int m_delivered = 0;             // number of the last message from the peer that was handled
    int m_acknowledged = 0;          // number of the last received message that was confirmed to the peer
    std::map<int, Message> m_early;  // messages from the peer that arrived out of order
    size_t m_earlyBytes = 0;

    std::unique_ptr<IDirectLink> m_direct;  // null unless `connectDirectly` was called
    int m_lastSentDirectly = 0;             // number of the last message in the latest datagram to the peer
};

}  // namespace qor
