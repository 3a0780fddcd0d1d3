/*
 * Turns player codes into colours and does arithmetic on colours packed into one integer. The
 * mixing functions go through eachChannel(), which unpacks both colours, combines red, green and
 * blue separately and packs them again. Alpha is lost on that path, so _colorMixer() computes it
 * apart and adds it at the end.
 */
#include "base/colors.h"

#include <fmt/format.h>

#include <algorithm>

namespace qor {

namespace ColorDefinition {

int _getColorAsInt(std::string_view code) {
    return code.size() == 1 && code[0] >= '1' && code[0] <= '5' ? code[0] - '0' : 0;
}

uint32_t _getColor(std::string_view code) {
    static constexpr uint32_t colors[] = {0, 0xFF0000, 0x00FF00, 0x3A5BE2, 0xFFFF00, 0xFFFFFF};
    // Unknown codes give index 0, so they read the leading 0 of the table and can't index past its
    // end.
    return colors[_getColorAsInt(code)];
}

std::vector<std::string_view> _getAllColors() { return {RED, BLUE, GREEN, YELLOW, WHITE}; }

}  // namespace ColorDefinition

namespace ColorConverter {
namespace {

template <class Mix>
uint32_t eachChannel(uint32_t a, uint32_t b, Mix mix) {
    const ColorElement x = hexToRGB(a), y = hexToRGB(b);
    // `mix` must return 0 to 255, because colorsToRGB() keeps only the low 8 bits: 256 would
    // become 0.
    return colorsToRGB(mix(x._red, y._red), mix(x._green, y._green), mix(x._blue, y._blue));
}

// Scales by alpha and rounds down: with alpha 51, a channel of 200 becomes 200 * 0.2 = 40.
uint32_t multiplyByAlpha(uint32_t argb) {
    const double alpha = (argb >> 24) / 255.0;
    return eachChannel(argb, 0, [alpha](int channel, int) { return static_cast<int>(channel * alpha); });
}

}  // namespace

ColorElement hexToRGB(uint32_t argb) {
    const auto channel = [argb](int shift) { return static_cast<int>(argb >> shift & 255); };
    return {channel(24), channel(16), channel(8), channel(0)};
}

uint32_t colorsToARGB(int red, int green, int blue, int alpha) {
    return _rgb2Argb255(colorsToRGB(red, green, blue), static_cast<uint32_t>(alpha));
}

uint32_t colorsToRGB(int red, int green, int blue) {
    return static_cast<uint32_t>((red & 255) << 16 | (green & 255) << 8 | (blue & 255));
}

uint32_t _rgb2Argb(uint32_t rgb, double alpha) {
    return _rgb2Argb255(rgb, static_cast<uint32_t>(255 * alpha));
}

// The top byte of `rgb` must be 0, as an alpha in it would be added to the new one.
uint32_t _rgb2Argb255(uint32_t rgb, uint32_t alpha) { return (alpha << 24) + rgb; }

uint32_t _colorMixer(uint32_t top, uint32_t bottom) {
    const uint32_t alpha = std::min((top >> 24) + (bottom >> 24), 255u);
    // The share of the lower colour that shows through: 0 under an opaque top, 1 under a
    // transparent one.
    const double shown = (255 - (top >> 24)) / 255.0;
    const auto over = [shown](int above, int below) {
        return static_cast<int>(std::min(below * shown + above, 255.0));
    };
    return _rgb2Argb255(eachChannel(multiplyByAlpha(top), multiplyByAlpha(bottom), over), alpha);
}

uint32_t _batchColorMixer(const std::vector<uint32_t>& colors) {
    if (colors.empty()) return 0;
    uint32_t mixed = colors[0];
    for (size_t i = 1; i < colors.size(); ++i) mixed = _colorMixer(colors[i], mixed);
    return mixed;
}

uint32_t _getColorTo(uint32_t from, uint32_t to, double t) {
    return eachChannel(from, to, [t](int a, int b) { return static_cast<int>(a + (b - a) * t); });
}

uint32_t subtract(uint32_t a, uint32_t b) {
    // Channels of 200 and 100 give 44; sums up to 256 give 0.
    return eachChannel(a, b, [](int x, int y) { return std::max(x + y - 256, 0); });
}
uint32_t sum(uint32_t a, uint32_t b) {
    return eachChannel(a, b, [](int x, int y) { return std::min(x + y, 255); });
}
uint32_t sub(uint32_t a, uint32_t b) {
    return eachChannel(a, b, [](int x, int y) { return std::max(x - y, 0); });
}
uint32_t min(uint32_t a, uint32_t b) {
    return eachChannel(a, b, [](int x, int y) { return std::min(x, y); });
}
uint32_t max(uint32_t a, uint32_t b) {
    return eachChannel(a, b, [](int x, int y) { return std::max(x, y); });
}

// `digits` is a minimum width without the prefix: 255 with 4 digits gives 0x00FF.
std::string _getNumberAsHexString(uint32_t number, unsigned digits, std::string_view prefix) {
    return fmt::format("{}{:0{}X}", prefix, number, digits);
}

}  // namespace ColorConverter
}  // namespace qor
