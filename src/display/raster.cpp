#include "display/raster.h"

namespace qor {

BitmapPen::BitmapPen(BitmapData& bitmap)
    : m_bitmap(bitmap),
      m_surface(cairo_image_surface_create_for_data(reinterpret_cast<unsigned char*>(bitmap.row(0)),
                                                    CAIRO_FORMAT_ARGB32, bitmap.width(), bitmap.height(),
                                                    bitmap.width() * 4)),
      m_pen(cairo_create(m_surface)) {}

BitmapPen::~BitmapPen() {
    cairo_destroy(m_pen);
    cairo_surface_destroy(m_surface);
    m_bitmap.changed();
}

void Raster::paint(Painter& painter, const Brush& brush, const Rectangle& area, uint64_t version,
                   const std::function<void(cairo_t*)>& draw) {
    if ((around(brush.matrix(area)) & brush.clip).empty()) return;  // nobody sees it
    if (!m_pixels || !fits(brush) || m_version != version) {
        m_matrix = brush.matrix;
        m_matrix.tx = m_matrix.ty = 0;
        m_version = version;
        m_area = around(m_matrix(area));
        m_area.right = std::min(m_area.right, m_area.left + LARGEST_DRAWN);
        m_area.bottom = std::min(m_area.bottom, m_area.top + LARGEST_DRAWN);
        m_pixels.reset();
        if (!m_area.empty()) {
            m_pixels = std::make_shared<BitmapData>(m_area.width(), m_area.height());
            const BitmapPen pen(*m_pixels);
            const cairo_matrix_t matrix = {m_matrix.a,
                                           m_matrix.b,
                                           m_matrix.c,
                                           m_matrix.d,
                                           static_cast<double>(-m_area.left),
                                           static_cast<double>(-m_area.top)};
            cairo_set_matrix(pen, &matrix);
            draw(pen);
        }
    }
    if (!m_pixels) return;
    painter.keep(m_pixels);
    Brush placed = brush;
    placed.matrix = Matrix::moved(brush.matrix.tx, brush.matrix.ty);
    painter.picture(*m_pixels, m_pixels->area(), placed, Matrix::moved(m_area.left, m_area.top));
}

}  // namespace qor
