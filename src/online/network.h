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

// Sends HTTP requests to the game's server. Only `wait` and the destructor block.
class Network {
public:
    // `server` is a URL as for ServerAddress. `localAddress` is the IPv4 address of this machine to use, or
    // empty for any.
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

    void poll();                  // calls the response handlers and emits signals; call once a frame
    bool wait(int milliseconds);  // waits for a network event, then calls `poll`; returns false on timeout

    // The event loop for other sockets, such as those of direct links. `poll` calls their handlers.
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

    // `path` is "/lobby4/room/ID/" with the game's id, `name` the player's name. Can be called only once.
    void _connect(const std::string& path, const std::string& name, const std::string& ticket);
    void _close();
    bool _isConnected() const;
    int _refusal() const;  // the HTTP status if the server has refused the connection, else 0

    // The IP addresses of both ends. The server also answers STUN requests, at UDP port `serverPort`.
    struct Addresses {
        std::string local, server;
        unsigned short serverPort = 0;
    };
    Addresses addresses() const;

    // Calls a method of the server. `handler` gets the answer, unless the connection closes first.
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
    std::map<int, AnswerHandler> m_handlers;  // key: number of the call
    int m_lastCall = RoomCall::NO_ANSWER;
};

}  // namespace qor
