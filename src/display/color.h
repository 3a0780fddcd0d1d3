#pragma once

#include <algorithm>
#include <array>
#include <cstdint>

namespace qor {

enum class Blend : uint8_t { normal, add, lighten, multiply, overlay };

// Multiplies each colour channel by a factor, then adds an offset between -255 and 255.
struct ColorTransform {
    float red = 1, green = 1, blue = 1, alpha = 1;
    float redOffset = 0, greenOffset = 0, blueOffset = 0, alphaOffset = 0;
    bool operator==(const ColorTransform&) const = default;

    bool hasOffsets() const {
        return redOffset != 0 || greenOffset != 0 || blueOffset != 0 || alphaOffset != 0;
    }
    // Returns true if no channel can increase. The transform can then be applied to premultiplied pixels.
    bool onlyDarkens() const { return !hasOffsets() && std::max({red, green, blue, alpha}) <= 1; }
    // Returns the transform that turns white into `color` (ARGB).
    static ColorTransform from(uint32_t color) {
        const auto part = [color](int shift) { return static_cast<float>(color >> shift & 255) / 255; };
        return {part(16), part(8), part(0), part(24)};
    }
};

// Applies `inner` first, then `outer`.
inline ColorTransform operator*(const ColorTransform& outer, const ColorTransform& inner) {
    return {outer.red * inner.red,
            outer.green * inner.green,
            outer.blue * inner.blue,
            outer.alpha * inner.alpha,
            outer.red * inner.redOffset + outer.redOffset,
            outer.green * inner.greenOffset + outer.greenOffset,
            outer.blue * inner.blueOffset + outer.blueOffset,
            outer.alpha * inner.alphaOffset + outer.alphaOffset};
}

// A row for each new channel (red, green, blue, alpha): a factor for each old channel, then an offset between
// -255 and 255.
using ColorMatrix = std::array<float, 20>;
constexpr ColorMatrix IDENTITY_COLOR_MATRIX = {1, 0, 0, 0, 0, 0, 1, 0, 0, 0, 0, 0, 1, 0, 0, 0, 0, 0, 1, 0};
// Greyscale with less contrast, for things that aren't available.
constexpr ColorMatrix GREYED_OUT = [] {
    constexpr float RED = 0.170137f, GREEN = 0.572128f, BLUE = 0.057735f, LIGHT = 25.6f;
    return ColorMatrix{RED, GREEN, BLUE, 0, LIGHT, RED, GREEN, BLUE, 0, LIGHT,
                       RED, GREEN, BLUE, 0, LIGHT, 0,   0,     0,    1, 0};
}();

// Returns the average of four premultiplied pixels.
inline uint32_t mean(uint32_t a, uint32_t b, uint32_t c, uint32_t d) {
    const auto two = [&](int shift) {
        constexpr uint32_t CHANNELS = 0xFF00FF, ROUNDED = 0x20002;
        const uint32_t sum = (a >> shift & CHANNELS) + (b >> shift & CHANNELS) + (c >> shift & CHANNELS) +
                             (d >> shift & CHANNELS) + ROUNDED;
        return sum / 4 & CHANNELS;
    };
    return two(8) << 8 | two(0);
}

}  // namespace qor
