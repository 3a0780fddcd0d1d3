#pragma once

#include "display/container.h"
#include "display/shape.h"

namespace qor {

struct GStyle {
    uint32_t _backgroundColor = 0xFF171422;  // ARGB
    int _border = 1;
    uint32_t _borderTopColor = 0x74737C, _borderRightColor = 0x5F5257, _borderBottomColor = 0x8E7A7C,
             _borderLeftColor = 0x403E4C;
    int _cornerWidth = 10, _cornerHeight = 20;  // size of the lower right corner, which is cut off
};

// A container with a background and borders.
class GContainer : public Container {
public:
    GContainer(double width, double height, const GStyle& style = {});

    void _setStyle(const GStyle& style);
    void _resize(double width, double height);

private:
    void draw();

    double m_width, m_height;
    GStyle m_style;
    Shape m_frame;
};

}  // namespace qor
