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

std::vector<uint8_t> writeJpeg(const Pixels& pixels);

// Throws DataError for what is no such file, and for one that is made to take memory or time: many scans may
// paint the same few pixels again and again.
Pixels readJpeg(std::span<const uint8_t> file);

}  // namespace qor
