#pragma once

#include <functional>
#include <map>
#include <string>

#include "base/amf/record.h"
#include "base/signal.h"

namespace qor {

// The room in which the members of one game meet. Messages reach each member whole, once and in order.
class IRoomProxy {
public:
    virtual ~IRoomProxy() = default;

    // Throws ArgumentError while that member is away.
    virtual void _send(const std::string& farClientId, const std::string& method,
                       const amf::Bytes& payload) = 0;
    // To all. Who has been there and is away gets it when he comes back.
    virtual void _broadcast(const std::string& method, const amf::Bytes& payload) = 0;

    // The server answers at once. While it doesn't, the own line is silent, and not the others.
    virtual void _askServer(std::function<void()> /*answered*/) {}

    // Brings the messages of one method. What nobody waits for is logged.
    using Messages = Signal<const std::string& /*sender*/, const std::string& /*method*/, const amf::Bytes&>;
    Messages& _messages(const std::string& method) { return m_messages[method]; }
    void _messageReceived(const std::string& sender, const std::string& method, const amf::Bytes& payload);

protected:
    void forgetListeners() { m_messages.clear(); }

private:
    std::map<std::string, Messages> m_messages;
};

// Where one plays alone.
struct EmptyRoom : IRoomProxy {
    void _send(const std::string&, const std::string&, const amf::Bytes&) override {
        throw ArgumentError("nobody is there");
    }
    void _broadcast(const std::string&, const amf::Bytes&) override {}
};

}  // namespace qor
