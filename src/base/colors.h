#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

namespace qor {

// The colours of players, known by a code.
namespace ColorDefinition {
inline constexpr std::string_view RED = "1";
inline constexpr std::string_view GREEN = "2";
inline constexpr std::string_view BLUE = "3";
inline constexpr std::string_view YELLOW = "4";
inline constexpr std::string_view WHITE = "5";
inline constexpr std::string_view NONE = "";  // what belongs to no player

int _getColorAsInt(std::string_view code);      // 1 to 5, 0 for any other text
uint32_t _getColor(std::string_view code);      // RGB, 0 for any other text
std::vector<std::string_view> _getAllColors();  // in the order in which players choose
}  // namespace ColorDefinition

}  // namespace qor
