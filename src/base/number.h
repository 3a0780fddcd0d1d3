#pragma once

#include <cmath>
#include <cstdint>

namespace qor {

// Truncates a number to an integer. Results that don't fit into 32 bits wrap around; NaN and infinity become
// 0.
inline int toInt32(double value) {
    if (value > -2147483649.0 && value < 2147483648.0) return static_cast<int>(value);
    if (!std::isfinite(value)) return 0;
    return static_cast<int>(static_cast<uint32_t>(static_cast<int64_t>(std::fmod(value, 4294967296.0))));
}

inline int roundHalfUp(double value) { return toInt32(std::floor(value + 0.5)); }

}  // namespace qor
