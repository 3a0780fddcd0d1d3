#pragma once

#include <array>
#include <optional>
#include <span>
#include <string>

#include "base/amf/value.h"

// STUN (RFC 5389) tells a player the public address of their socket. Players behind routers exchange these
// addresses to connect directly.
namespace qor {

amf::Bytes writeStunRequest();

// Returns nothing if the data isn't a STUN binding request.
std::optional<amf::Bytes> answerStunRequest(std::span<const uint8_t> request,
                                            const std::array<uint8_t, 4>& address, uint16_t port);

// Returns address and port, such as "203.0.113.7 4711". Empty if the response doesn't belong to the request.
std::string readStunResponse(std::span<const uint8_t> request, std::span<const uint8_t> response);

}  // namespace qor
