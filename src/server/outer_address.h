#pragma once

#include <optional>
#include <span>

#include "base/amf/value.h"

namespace qor::server {

// Two players behind routers can connect to each other when each knows his own address as others see it. They
// ask for it by a binding request of STUN (RFC 5389). Nothing for whatever else arrives.
std::optional<amf::Bytes> answerBinding(std::span<const uint8_t> request, std::span<const uint8_t> address,
                                        unsigned short port);

}  // namespace qor::server
