#include "gui/lists/framed_panel.h"

#include <initializer_list>

namespace qor {

GContainer::GContainer(double width, double height, const GStyle& style)
    : m_width(width), m_height(height), m_style(style) {
    add(m_frame);
    draw();
}

void GContainer::_setStyle(const GStyle& style) {
    m_style = style;
    draw();
}

void GContainer::_resize(double width, double height) {
    m_width = width;
    m_height = height;
    draw();
}

void GContainer::draw() {
    m_frame.clear();
    cairo_t* const pen = m_frame.pen();
    const double w = m_width, h = m_height, b = m_style._border;
    const double cutX = w - m_style._cornerWidth, cutY = h - m_style._cornerHeight;
    const auto fill = [pen](uint32_t color, std::initializer_list<Point> corners) {
        for (const Point& corner : corners) cairo_line_to(pen, corner.x, corner.y);
        cairo_close_path(pen);
        setColor(pen, color);
        cairo_fill(pen);
    };
    const auto border = [&](uint32_t color, std::initializer_list<Point> corners) {
        if (b > 0) fill(0xFF000000 | color, corners);
    };
    fill(m_style._backgroundColor, {{b, b}, {w - b, b}, {w - b, cutY}, {cutX, h - b}, {b, h - b}});
    border(m_style._borderTopColor, {{0, 0}, {w, 0}, {w, b}, {0, b}});
    border(m_style._borderRightColor, {{w - b, b}, {w, b}, {w, cutY}, {w - b, cutY}});
    border(m_style._borderBottomColor,
           {{b, h - b}, {cutX, h - b}, {w - b, cutY}, {w, cutY}, {cutX, h}, {b, h}});
    border(m_style._borderLeftColor, {{0, b}, {b, b}, {b, h}, {0, h}});
}

}  // namespace qor
