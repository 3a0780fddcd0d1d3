#pragma once

#include "display/painter.h"

namespace qor {

// A bitmap to draw on, which keeps what was drawn. It has the same pixel density as sheets, and is scaled
// when that density changes.
class Canvas : public DisplayObject {
public:
    Canvas(int width, int height);

    BitmapData& pixels();
    // Converts coordinates of the layout to those of pixels().
    static Matrix scale() { return Matrix::scaling(Sheet::density(), Sheet::density()); }

    Rectangle localBounds() const override { return {0, 0, double(m_width), double(m_height)}; }
    void paint(Painter& painter, const RenderState& state) const override;

private:
    const int m_width, m_height;
    std::shared_ptr<BitmapData> m_pixels;
};

}  // namespace qor
