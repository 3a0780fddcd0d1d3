#pragma once

#include "display/painter.h"

namespace qor {

// What is drawn on it stays. It has as many pixels for each one of the layout as sheets have, also when that
// changes.
class Canvas : public DisplayObject {
public:
    Canvas(int width, int height);

    BitmapData& pixels();
    // Pictures are drawn onto the pixels by this matrix, from coordinates of the layout.
    static Matrix scale() { return Matrix::scaling(Sheet::density(), Sheet::density()); }

    Rectangle localBounds() const override { return {0, 0, double(m_width), double(m_height)}; }
    void paint(Painter& painter, const RenderState& state) const override;

private:
    const int m_width, m_height;
    std::shared_ptr<BitmapData> m_pixels;
};

}  // namespace qor
