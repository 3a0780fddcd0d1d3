#pragma once

#include "base/amf/value.h"

namespace qor::amf {

// Converts hexadecimal digits such as "00 ff" into bytes. Blanks are ignored.
inline Bytes hex(std::string_view text) {
    Bytes bytes;
    std::string digits;
    for (const char c : text) {
        if (c != ' ') digits += c;
        if (digits.size() < 2) continue;
        bytes.push_back(static_cast<uint8_t>(std::stoi(digits, nullptr, 16)));
        digits.clear();
    }
    return bytes;
}

}  // namespace qor::amf
