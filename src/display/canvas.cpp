/*
 * Keeps a bitmap at the current pixel density and draws it at the canvas's own size.
 */
#include "display/canvas.h"

#include "display/bitmap_helper.h"

namespace qor {

Canvas::Canvas(int width, int height)
    : m_width(width),
      m_height(height),
      m_pixels(std::make_shared<BitmapData>(width * Sheet::density(), height * Sheet::density())) {}

BitmapData& Canvas::pixels() {
    // A change of density replaces the bitmap, so callers must not keep the reference from an
    // earlier call.
    if (m_pixels->width() != m_width * Sheet::density())
        m_pixels =
            BitmapDataHelper::_scale(*m_pixels, m_width * Sheet::density(), m_height * Sheet::density());
    return *m_pixels;
}

void Canvas::paint(Painter& painter, const RenderState& state) const {
    // A bitmap 600 pixels wide for a canvas width of 300 gives 0.5.
    const double pixel = double(m_width) / m_pixels->width();
    painter.drawPicture(*m_pixels, m_pixels->area(), state, Matrix::scaling(pixel, pixel), pixel < 1);
}

}  // namespace qor
