#pragma once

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

    Signal<const std::string&, const std::string&, const amf::Bytes&> _messageReceived;  // sender, method
};

}  // namespace qor
