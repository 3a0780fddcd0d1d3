#pragma once

#include <span>

#include "base/amf/value.h"

namespace qor::amf {

constexpr size_t peerLimit = 1 << 20;  // what comes from peers may unpack to so much

Bytes pack(std::span<const uint8_t> bytes);

// Throws DataError for what is no whole zlib stream, or unpacks to more than `limit` bytes.
Bytes unpack(std::span<const uint8_t> packed, size_t limit);

}  // namespace qor::amf
