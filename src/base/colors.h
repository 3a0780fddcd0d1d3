#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace qor {

// The colours of players, with their codes in messages and files.
namespace ColorDefinition {
inline constexpr std::string_view RED = "1";
inline constexpr std::string_view GREEN = "2";
inline constexpr std::string_view BLUE = "3";
inline constexpr std::string_view YELLOW = "4";
inline constexpr std::string_view WHITE = "5";
inline constexpr std::string_view NONE = "";  // for objects that belong to no player

int _getColorAsInt(std::string_view code);      // 1 to 5, or 0 for an unknown code
uint32_t _getColor(std::string_view code);      // 0xRRGGBB, or 0 for an unknown code
std::vector<std::string_view> _getAllColors();  // in the order in which menus offer them
}  // namespace ColorDefinition

// Functions for colours as 0xAARRGGBB, or as 0xRRGGBB without alpha.
namespace ColorConverter {
struct ColorElement {
    int _alpha = 255;
    int _red = 255;
    int _green = 255;
    int _blue = 255;
    bool operator==(const ColorElement&) const = default;
};
ColorElement hexToRGB(uint32_t argb);
uint32_t colorsToARGB(int red, int green, int blue, int alpha = 255);
uint32_t colorsToRGB(int red, int green, int blue);
uint32_t _rgb2Argb(uint32_t rgb, double alpha);  // alpha from 0 to 1
uint32_t _rgb2Argb255(uint32_t rgb, uint32_t alpha);

// Blends an ARGB colour over another. The result has premultiplied alpha.
uint32_t _colorMixer(uint32_t top, uint32_t bottom);
uint32_t _batchColorMixer(const std::vector<uint32_t>& colors);  // the last colour is on top

// Interpolates between two RGB colours; `t` is from 0 to 1.
uint32_t _getColorTo(uint32_t from, uint32_t to, double t);

// These functions combine each channel of two RGB colours. Results are clamped to 0..255.
uint32_t subtract(uint32_t a, uint32_t b);  // despite its name, returns a + b - 256 for each channel
uint32_t sum(uint32_t a, uint32_t b);
uint32_t sub(uint32_t a, uint32_t b);
uint32_t min(uint32_t a, uint32_t b);
uint32_t max(uint32_t a, uint32_t b);

std::string _getNumberAsHexString(uint32_t number, unsigned digits = 1, std::string_view prefix = "0x");
}  // namespace ColorConverter

}  // namespace qor
