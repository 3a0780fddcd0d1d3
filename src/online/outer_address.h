#pragma once

#include <span>
#include <string>

#include "base/amf/value.h"

namespace qor {

// How others see this machine. The server tells it who asks from the very socket that others shall reach
// (STUN, RFC 5389).
amf::Bytes askOuterAddress();
// Address and port, such as "203.0.113.7 4711"; empty for what is no answer to that question.
std::string readOuterAddress(std::span<const uint8_t> question, std::span<const uint8_t> answer);

}  // namespace qor
