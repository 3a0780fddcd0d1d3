#pragma once

#include <string>

#include "base/errors.h"

namespace qor {

// A whole number from 0 on, as a program's argument.
inline int numberOf(const std::string& text) {
    size_t end = 0;
    int value = -1;
    try {
        value = std::stoi(text, &end);
    } catch (const std::exception&) {
    }
    if (end != text.size() || value < 0) throw ArgumentError("'" + text + "' is no number");
    return value;
}

}  // namespace qor
