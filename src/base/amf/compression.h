#pragma once

#include <span>

#include "base/amf/value.h"

namespace qor::amf {

constexpr size_t MAX_PEER_DATA = 1 << 20;  // limit for decompressed data from other players, in bytes

// These functions use the zlib format.
Bytes compress(std::span<const uint8_t> bytes);
// Throws DataError if the data are invalid or decompress to more than `limit` bytes.
Bytes decompress(std::span<const uint8_t> compressed, size_t limit);

}  // namespace qor::amf
