#pragma once

#include <cstdint>
#include <span>
#include <vector>

namespace qor {

struct Pixels {
    int width = 0, height = 0;
    std::vector<uint32_t> colors;  // 0xAARRGGBB, row by row
};

// No picture that comes from outside has a longer edge.
constexpr int LONGEST_EDGE = 2048;

std::vector<uint8_t> writeJpeg(const Pixels& pixels, int quality = 75);

// Throws DataError for what is no such file, and for one that is made to take memory or time: many scans may
// paint the same few pixels again and again. It can be shrunk 2, 4 or 8 times.
Pixels readJpeg(std::span<const uint8_t> file, int shrunk = 1);

}  // namespace qor
