#pragma once

#include <chrono>
#include <functional>
#include <memory>
#include <string>

#include "base/signal.h"
#include "messages/room.h"

namespace boost::asio {
class io_context;
}

namespace qor {

// Sends HTTP requests to the game's server. No function blocks, except `wait` and the destructor. `poll`,
// which the game calls once a frame, calls the response handlers and emits the signals of connections.
class Network {
public:
    // `server` is an address as for ServerAddress, or empty. If it has no fingerprint, the server needs a
    // valid certificate for its host. `localAddress` is the IPv4 address of this machine to use, or empty for
    // any.
    explicit Network(const std::string& server, const std::string& localAddress = "");
    ~Network();

    // Handlers are called in the order of the requests, with the HTTP status. If there was no response, the
    // status is one of these, and the body is the error's text.
    static constexpr int NO_CONNECTION = 0;
    static constexpr int NO_RESPONSE = -1;  // timeout, or the host refuses connections
    using ResponseHandler = std::function<void(int status, amf::Bytes body)>;
    void post(const std::string& path, amf::Bytes body, ResponseHandler handler);
    void get(const std::string& path, ResponseHandler handler);
    void setResponseTimeout(std::chrono::milliseconds time);  // default: one minute

    void poll();
    bool wait(int milliseconds);  // waits for an event, then polls; returns false on timeout

    // For sockets that don't connect to the server. `poll` calls their handlers too.
    boost::asio::io_context& io();

private:
    friend class NetConnection2;
    struct State;
    std::unique_ptr<State> m_state;
};

// A player's WebSocket connection to the room of a game on the server.
class NetConnection2 {
public:
    explicit NetConnection2(Network& network);
    ~NetConnection2();

    // `path` is "/lobby4/room/ID/" with the game's id. `name` is the player's name, which is also their id in
    // the room. Can be called only once.
    void _connect(const std::string& path, const std::string& name, const std::string& ticket);
    void _close();
    bool _isConnected() const;
    int _refusal() const;  // the HTTP status if the server has refused the connection, else 0

    // The IP addresses of this connection. The server answers STUN requests at the same port.
    struct Addresses {
        std::string local, server;
        unsigned short serverPort = 0;
    };
    Addresses addresses() const;

    // Calls a method of the server. `handler` gets the answer; it isn't called if the connection closes
    // before.
    using AnswerHandler = std::function<void(const amf::Value&)>;
    void _send(const std::string& method, std::vector<amf::Value> fields, AnswerHandler handler = nullptr);

    Signal<> _connected;
    Signal<> _closed;                                                          // also if connecting failed
    Signal<const std::string&, const std::vector<amf::Value>&> _receivedCall;  // method and fields

private:
    struct Socket;
    void received(const RoomCall& call);
    void closed();

    Network& m_network;
    std::shared_ptr<Socket> m_socket;
    std::map<int, AnswerHandler> m_handlers;  // by the call's number
    int m_lastCall = RoomCall::NO_ANSWER;
};

}  // namespace qor
