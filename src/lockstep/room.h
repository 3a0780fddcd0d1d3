#pragma once

#include <functional>
#include <map>
#include <string>

#include "base/amf/record.h"
#include "base/signal.h"

namespace qor {

// Exchanges messages between the members of one game. Each message arrives complete, once and in order.
class IRoomProxy {
public:
    virtual ~IRoomProxy() = default;

    // Throws ArgumentError if the member isn't connected.
    virtual void _send(const std::string& farClientId, const std::string& method,
                       const amf::Bytes& payload) = 0;
    // Sends to all other members. A member that has lost its connection gets the message when it returns.
    virtual void _broadcast(const std::string& method, const amf::Bytes& payload) = 0;

    // Tests the connection: calls `answered` when the server responds.
    virtual void _askServer(std::function<void()> /*answered*/) {}

    // Returns the signal for messages with this method name. Messages without a listener are only logged.
    using Messages = Signal<const std::string& /*sender*/, const std::string& /*method*/, const amf::Bytes&>;
    Messages& _messages(const std::string& method) { return m_messages[method]; }
    void _messageReceived(const std::string& sender, const std::string& method, const amf::Bytes& payload);

protected:
    void forgetListeners() { m_messages.clear(); }

private:
    std::map<std::string, Messages> m_messages;
};

// For battles that aren't played over the network.
struct EmptyRoom : IRoomProxy {
    void _send(const std::string&, const std::string&, const amf::Bytes&) override {
        throw ArgumentError("the room has no other members");
    }
    void _broadcast(const std::string&, const amf::Bytes&) override {}
};

}  // namespace qor
