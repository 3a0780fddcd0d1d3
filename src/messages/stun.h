#pragma once

#include <array>
#include <optional>
#include <span>
#include <string>

#include "base/amf/value.h"

// STUN (RFC 5389) tells players behind routers their public addresses, so that they can connect directly.
namespace qor {

amf::Bytes writeStunRequest();

// Returns the response to a client with this address, or nothing if the request is invalid.
std::optional<amf::Bytes> answerStunRequest(std::span<const uint8_t> request,
                                            const std::array<uint8_t, 4>& address, uint16_t port);

// Returns this machine's public address and port, such as "203.0.113.7 4711", or an empty string if the
// response doesn't match the request.
std::string readStunResponse(std::span<const uint8_t> request, std::span<const uint8_t> response);

}  // namespace qor
