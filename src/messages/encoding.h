#pragma once

#include <span>
#include <string>

#include "base/amf/value.h"

// Bytes as text, where nothing else can travel or be stored.
namespace qor {

std::string toHex(std::span<const uint8_t> bytes);
std::string randomId(size_t bytes);  // in hexadecimal digits; nobody guesses it

std::string toBase64(std::span<const uint8_t> bytes);
amf::Bytes fromBase64(std::string_view text);  // nothing for another text

}  // namespace qor
