/*
 * Records drawing commands with cairo and replays them when the shape is painted. pen() and
 * clear() raise a version number, by which the stored bounds and the raster cache can tell that
 * they are out of date.
 */
#include "display/shape.h"

namespace qor {

Shape::Shape() { startDrawing(); }

Shape::~Shape() {
    cairo_destroy(m_pen);
    cairo_surface_destroy(m_drawing);
}

void Shape::startDrawing() {
    // The null extents make the recording unbounded, so a drawing can also reach negative
    // coordinates.
    m_drawing = cairo_recording_surface_create(CAIRO_CONTENT_COLOR_ALPHA, nullptr);
    m_pen = cairo_create(m_drawing);
}

cairo_t* Shape::pen() {
    ++m_version;
    return m_pen;
}

void Shape::clear() {
    ++m_version;
    cairo_destroy(m_pen);
    cairo_surface_destroy(m_drawing);
    startDrawing();
}

Rectangle Shape::localBounds() const {
    // m_version starts at 1 and m_boundsVersion at 0, so the first call measures the drawing.
    if (m_boundsVersion != m_version) {
        m_boundsVersion = m_version;
        cairo_recording_surface_ink_extents(m_drawing, &m_bounds.x, &m_bounds.y, &m_bounds.width,
                                            &m_bounds.height);
    }
    return m_bounds;
}

void Shape::paint(Painter& painter, const RenderState& state) const {
    m_cache.paint(painter, state, localBounds(), m_version, [this](cairo_t* pen) {
        cairo_set_source_surface(pen, m_drawing, 0, 0);
        cairo_paint(pen);
    });
}

void setColor(cairo_t* pen, uint32_t color) {
    // For example, 0xFF009900 gives alpha 1, red 0, green 153 / 255 = 0.6 and blue 0.
    const auto part = [color](int shift) { return (color >> shift & 255) / 255.0; };
    cairo_set_source_rgba(pen, part(16), part(8), part(0), part(24));
}

}  // namespace qor
