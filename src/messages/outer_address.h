#pragma once

#include <array>
#include <optional>
#include <span>
#include <string>

#include "base/amf/value.h"

// Two players behind routers can reach each other when each knows his own address as others see it. They ask
// the server for it, from the very socket that the other shall reach (STUN, RFC 5389).
namespace qor {

amf::Bytes askOuterAddress();

// Nothing for what is no such question.
std::optional<amf::Bytes> answerOuterAddress(std::span<const uint8_t> question,
                                             const std::array<uint8_t, 4>& address, uint16_t port);

// Address and port, such as "203.0.113.7 4711"; empty for what is no answer to that question.
std::string readOuterAddress(std::span<const uint8_t> question, std::span<const uint8_t> answer);

}  // namespace qor
