#pragma once

#include <cstdint>
#include <span>
#include <vector>

namespace qor {

struct Pixels {
    int width = 0, height = 0;
    std::vector<uint32_t> colors;  // 0xAARRGGBB, row by row
};

constexpr int MAX_PICTURE_EDGE = 2048;  // pixels; readJpeg() refuses larger pictures

std::vector<uint8_t> writeJpeg(const Pixels& pixels, int quality = 75);

// Reduces the picture to 1/`divisor` of its size; `divisor` is 1, 2, 4 or 8. Throws DataError if the file is
// invalid, too large, or takes too long to decode.
Pixels readJpeg(std::span<const uint8_t> file, int divisor = 1);

}  // namespace qor
