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

    // Throws ArgumentError if that member isn't connected.
    virtual void _send(const std::string& farClientId, const std::string& method,
                       const amf::Bytes& payload) = 0;
    // Sends to all other members. A member that has lost its connection gets the message when it returns.
    virtual void _broadcast(const std::string& method, const amf::Bytes& payload) = 0;

    // Calls `answered` when the server responds. If it doesn't, this player's own connection is interrupted.
    virtual void _askServer(std::function<void()> /*answered*/) {}

    // The signal for all messages of one method. A message without a listener is only logged.
    using Messages = Signal<const std::string& /*sender*/, const std::string& /*method*/, const amf::Bytes&>;
    Messages& _messages(const std::string& method) { return m_messages[method]; }
    void _messageReceived(const std::string& sender, const std::string& method, const amf::Bytes& payload);

protected:
    void forgetListeners() { m_messages.clear(); }

private:
    std::map<std::string, Messages> m_messages;
};

// For a battle without other players.
struct EmptyRoom : IRoomProxy {
    void _send(const std::string&, const std::string&, const amf::Bytes&) override {
        throw ArgumentError("the room has no other members");
    }
    void _broadcast(const std::string&, const amf::Bytes&) override {}
};

}  // namespace qor
