/*
 * Draws vector graphics and letters with cairo into a bitmap, and reuses that bitmap until the
 * version, scale or rotation changes. Raster::paint() opens a BitmapPen on a new bitmap, hands it
 * to the caller's function, narrows the result if it shows letters, and passes it to the painter
 * at the current position.
 */
#include "display/raster.h"

namespace qor {
namespace {

// Letters are drawn so many times as wide, and `mean` takes as many pixels.
constexpr int COLUMNS = 4;
// The wide bitmap for letters must not exceed the largest permitted edge either.
static_assert(COLUMNS * LARGEST_DRAWN <= BitmapData::LARGEST_EDGE);

// Expects a width that is a multiple of COLUMNS, as paint() creates it; further pixels at the
// right would be dropped.
std::shared_ptr<BitmapData> narrowed(const BitmapData& wide) {
    const auto narrow = std::make_shared<BitmapData>(wide.width() / COLUMNS, wide.height());
    for (int y = 0; y < narrow->height(); ++y) {
        const uint32_t* from = wide.row(y);
        uint32_t* const to = narrow->row(y);
        for (int x = 0; x < narrow->width(); ++x, from += COLUMNS)
            to[x] = mean(from[0], from[1], from[2], from[3]);
    }
    return narrow;
}

}  // namespace

// Cairo draws directly into the bitmap's memory, without a copy, so the bitmap must outlive the
// pen.
BitmapPen::BitmapPen(BitmapData& bitmap)
    : m_bitmap(bitmap),
      m_surface(cairo_image_surface_create_for_data(reinterpret_cast<unsigned char*>(bitmap.row(0)),
                                                    CAIRO_FORMAT_ARGB32, bitmap.width(), bitmap.height(),
                                                    bitmap.width() * 4)),
      m_pen(cairo_create(m_surface)) {}

BitmapPen::~BitmapPen() {
    cairo_destroy(m_pen);
    cairo_surface_destroy(m_surface);
    // Cairo writes past the bitmap's own methods, so the bitmap has to be told.
    m_bitmap.changed();
}

void Raster::paint(Painter& painter, const Brush& brush, const Rectangle& area, uint64_t version,
                   const std::function<void(cairo_t*)>& draw) {
    if ((around(brush.matrix(area)) & brush.clip).empty()) return;  // nobody sees it
    // The position is left out, so that a drawing that only moves isn't drawn again.
    const Matrix turned = {brush.matrix.a, brush.matrix.b, brush.matrix.c, brush.matrix.d, 0, 0};
    if (!m_pixels || m_matrix != turned || m_version != version) {
        m_matrix = turned;
        m_version = version;
        m_area = around(m_matrix(area));
        m_area.right = std::min(m_area.right, m_area.left + LARGEST_DRAWN);
        m_area.bottom = std::min(m_area.bottom, m_area.top + LARGEST_DRAWN);
        // A new bitmap is made instead of drawing over the old one, which the painter may still
        // hold from an earlier keep().
        m_pixels.reset();
        if (!m_area.empty()) {
            const int columns = m_letters ? COLUMNS : 1;
            m_pixels = std::make_shared<BitmapData>(columns * m_area.width(), m_area.height());
            {
                const BitmapPen pen(*m_pixels);
                // Cairo applies the last transform first: a point is scaled and rotated, then
                // moved by the area's corner, then widened.
                cairo_scale(pen, columns, 1);
                cairo_translate(pen, -m_area.left, -m_area.top);
                const cairo_matrix_t matrix = {m_matrix.a, m_matrix.b, m_matrix.c, m_matrix.d, 0, 0};
                cairo_transform(pen, &matrix);
                draw(pen);
            }
            if (m_letters) m_pixels = narrowed(*m_pixels);
        }
    }
    if (!m_pixels) return;
    painter.keep(m_pixels);
    Brush placed = brush;
    placed.matrix = Matrix::moved(brush.matrix.tx, brush.matrix.ty);
    painter.picture(*m_pixels, m_pixels->area(), placed, Matrix::moved(m_area.left, m_area.top));
}

}  // namespace qor
