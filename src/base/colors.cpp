#include "base/colors.h"

namespace qor {

namespace ColorDefinition {

int _getColorAsInt(std::string_view code) {
    return code.size() == 1 && code[0] >= '1' && code[0] <= '5' ? code[0] - '0' : 0;
}

uint32_t _getColor(std::string_view code) {
    static constexpr uint32_t colors[] = {0, 0xFF0000, 0x00FF00, 0x3A5BE2, 0xFFFF00, 0xFFFFFF};
    return colors[_getColorAsInt(code)];
}

std::vector<std::string_view> _getAllColors() { return {RED, BLUE, GREEN, YELLOW, WHITE}; }

}  // namespace ColorDefinition

}  // namespace qor
