#pragma once

#include <cstdint>
#include <initializer_list>
#include <vector>

namespace qor {

// A small file that takes long to show: each layer paints the whole square anew, and changes nothing.
inline std::vector<uint8_t> layeredPicture(int edge, int layers) {
    std::vector<uint8_t> jpeg;
    const auto add = [&](std::initializer_list<int> bytes, size_t equal = 0, uint8_t byte = 0) {
        for (const int each : bytes) jpeg.push_back(static_cast<uint8_t>(each));
        jpeg.insert(jpeg.end(), equal, byte);
    };
    add({0xFF, 0xD8, 0xFF, 0xDB, 0, 67, 0}, 64, 1);                                          // exactness
    add({0xFF, 0xC2, 0, 11, 8, edge >> 8, edge & 255, edge >> 8, edge & 255, 1, 1, 17, 0});  // size
    add({0xFF, 0xC4, 0, 20, 16, 1}, 15);
    add({0xE0});  // the only code: nothing changes in many blocks
    for (int i = 0; i < layers; ++i) add({0xFF, 0xDA, 0, 8, 1, 1, 0, 1, 63, 0}, 2);
    add({0xFF, 0xD9});
    return jpeg;
}

}  // namespace qor
