#pragma once

#include "display/painter.h"

namespace qor {

// A bitmap that keeps what is drawn on it. While the window enlarges the stage, the bitmap has twice its
// usual width and height.
class Canvas : public DisplayObject {
public:
    Canvas(int width, int height);

    BitmapData& pixels();
    // Converts positions on the canvas to positions in pixels().
    static Matrix scale() { return Matrix::scaling(Sheet::density(), Sheet::density()); }

    Rectangle localBounds() const override { return {0, 0, double(m_width), double(m_height)}; }
    void paint(Painter& painter, const RenderState& state) const override;

private:
    const int m_width, m_height;
    std::shared_ptr<BitmapData> m_pixels;
};

}  // namespace qor
