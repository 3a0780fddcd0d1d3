#pragma once

#include <span>
#include <string>

#include "base/amf/value.h"

namespace qor {

std::string toHex(std::span<const uint8_t> bytes);
std::string randomId(size_t bytes);  // cryptographically random, in hexadecimal digits

std::string toBase64(std::span<const uint8_t> bytes);
amf::Bytes fromBase64(std::string_view text);  // empty if the text isn't valid

}  // namespace qor
