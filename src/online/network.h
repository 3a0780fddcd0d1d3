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

// The way to the game's server, for the whole run. Nothing blocks, and all that comes from outside arrives
// inside `poll`, which the game calls once a frame.
class Network {
public:
    // `server` is a line of ServerAddress, or nothing. Without a fingerprint it must have a certificate for
    // its host. `from` is an address of this machine, for those who have several.
    explicit Network(const std::string& server, const std::string& from = "");
    ~Network();

    // Calls are answered in the order in which they were made, with the status of HTTP, or one of these and
    // the reason as body.
    static constexpr int NO_CONNECTION = 0;
    static constexpr int NO_ANSWER = -1;  // for a minute, or where the server should be there is none
    using Answered = std::function<void(int status, amf::Bytes body)>;
    void post(const std::string& path, amf::Bytes body, Answered answered);
    void get(const std::string& path, Answered answered);
    void setAnswerTime(std::chrono::milliseconds time);  // another than a minute

    void poll();
    bool wait(int milliseconds);  // polls as soon as something arrives; false when nothing did

    // For sockets that don't lead to the server: what arrives there comes with all else.
    boost::asio::io_context& io();

private:
    friend class NetConnection2;
    struct State;
    std::unique_ptr<State> m_state;
};

// A player's connection to the room of his game.
class NetConnection2 {
public:
    explicit NetConnection2(Network& network);
    ~NetConnection2();

    // To "/lobby4/room/ID/". The name is the player's id in the room; his ticket proves it.
    void _connect(const std::string& path, const std::string& name, const std::string& ticket);
    void _close();
    bool _isConnected() const;
    int _refusal() const;  // the status of HTTP by which the server didn't open it; 0: it said nothing

    // The addresses between which it runs; the server's port serves datagrams too.
    struct Ends {
        std::string here, server;
        unsigned short port = 0;
    };
    Ends ends() const;

    // Calls the server. `result` gets what it answers; whether the connection closes before that, `_closed`
    // tells.
    using Result = std::function<void(const amf::Value&)>;
    void _send(const std::string& method, std::vector<amf::Value> fields, Result result = nullptr);

    Signal<> _connected;
    Signal<> _closed;                                                          // also when it never opened
    Signal<const std::string&, const std::vector<amf::Value>&> _receivedCall;  // method and fields

private:
    struct Socket;
    void received(const RoomCall& call);
    void closed();

    Network& m_network;
    std::shared_ptr<Socket> m_socket;
    std::map<int, Result> m_results;
    int m_lastCall = RoomCall::NO_ANSWER;
};

}  // namespace qor
