#pragma once

#include <cstdint>
#include <initializer_list>
#include <vector>

namespace qor {

// Creates a small square JPEG file that takes long to decode: each scan updates the whole picture, but
// doesn't change it.
inline std::vector<uint8_t> progressiveJpeg(int size, int scans) {
    std::vector<uint8_t> jpeg;
    const auto add = [&](std::initializer_list<int> bytes, size_t fillCount = 0, uint8_t fillByte = 0) {
        for (const int each : bytes) jpeg.push_back(static_cast<uint8_t>(each));
        jpeg.insert(jpeg.end(), fillCount, fillByte);
    };
    add({0xFF, 0xD8, 0xFF, 0xDB, 0, 67, 0}, 64, 1);  // quantization table
    add({0xFF, 0xC2, 0, 11, 8, size >> 8, size & 255, size >> 8, size & 255, 1, 1, 17, 0});  // frame header
    add({0xFF, 0xC4, 0, 20, 16, 1}, 15);                                                     // Huffman table
    add({0xE0});  // the table's only symbol, which skips many blocks
    for (int i = 0; i < scans; ++i) add({0xFF, 0xDA, 0, 8, 1, 1, 0, 1, 63, 0}, 2);
    add({0xFF, 0xD9});
    return jpeg;
}

}  // namespace qor
