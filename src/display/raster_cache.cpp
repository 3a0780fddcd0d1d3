/*
 * Keeps drawings made with cairo as bitmaps in screen resolution. RasterCache::paint() redraws
 * only when the version or the matrix without its translation differs from the last time;
 * otherwise it just places the cached bitmap. CairoContext ties a cairo context to a bitmap's
 * memory while the caller's function draws.
 */
#include "display/raster_cache.h"

namespace qor {
namespace {

// Text is drawn wider by this factor, then shrunk, so that letters can lie between whole pixels. mean() needs
// the factor 4.
constexpr int HORIZONTAL_SCALE = 4;
static_assert(HORIZONTAL_SCALE * MAX_DRAWN_SIZE <= BitmapData::MAX_EDGE);

// Each pixel is the mean of HORIZONTAL_SCALE neighbours in its row, so a letter's edge that lies
// between two pixels becomes a partly covered one.
std::shared_ptr<BitmapData> shrunkHorizontally(const BitmapData& wide) {
    const auto narrow = std::make_shared<BitmapData>(wide.width() / HORIZONTAL_SCALE, wide.height());
    for (int y = 0; y < narrow->height(); ++y) {
        const uint32_t* from = wide.row(y);
        uint32_t* const to = narrow->row(y);
        for (int x = 0; x < narrow->width(); ++x, from += HORIZONTAL_SCALE)
            to[x] = mean(from[0], from[1], from[2], from[3]);
    }
    return narrow;
}

}  // namespace

// The surface uses the bitmap's own pixels, at 4 bytes each and without padding between rows. The
// bitmap must therefore live longer than this object.
CairoContext::CairoContext(BitmapData& bitmap)
    : m_bitmap(bitmap),
      m_surface(cairo_image_surface_create_for_data(reinterpret_cast<unsigned char*>(bitmap.row(0)),
                                                    CAIRO_FORMAT_ARGB32, bitmap.width(), bitmap.height(),
                                                    bitmap.width() * 4)),
      m_pen(cairo_create(m_surface)) {}

CairoContext::~CairoContext() {
    cairo_destroy(m_pen);
    cairo_surface_destroy(m_surface);
    // Comes last, when cairo has finished with the pixels.
    m_bitmap.markChanged();
}

void RasterCache::paint(Painter& painter, const RenderState& state, const Rectangle& area, uint64_t version,
                        const std::function<void(cairo_t*)>& draw) {
    // Skipping a hidden drawing also postpones its redrawing until it comes into view.
    if ((enclosingPixels(state.matrix(area)) & state.clip).empty()) return;
    const Matrix turned = {state.matrix.a, state.matrix.b, state.matrix.c, state.matrix.d, 0, 0};
    if (!m_pixels || m_matrix != turned || m_version != version) {
        m_matrix = turned;
        m_version = version;
        m_bounds = enclosingPixels(m_matrix(area));
        // Cuts off what exceeds the limit at the right and bottom, which bounds the memory used at
        // large scales.
        m_bounds.right = std::min(m_bounds.right, m_bounds.left + MAX_DRAWN_SIZE);
        m_bounds.bottom = std::min(m_bounds.bottom, m_bounds.top + MAX_DRAWN_SIZE);
        m_pixels.reset();
        if (!m_bounds.empty()) {
            // Text 50 pixels wide is drawn 200 wide and then shrunk to 50.
            const int columns = m_isText ? HORIZONTAL_SCALE : 1;
            m_pixels = std::make_shared<BitmapData>(columns * m_bounds.width(), m_bounds.height());
            {
                // The block ends the context before the pixels are read by shrunkHorizontally().
                const CairoContext pen(*m_pixels);
                cairo_scale(pen, columns, 1);
                cairo_translate(pen, -m_bounds.left, -m_bounds.top);
                const cairo_matrix_t matrix = {m_matrix.a, m_matrix.b, m_matrix.c, m_matrix.d, 0, 0};
                cairo_transform(pen, &matrix);
                draw(pen);
            }
            if (m_isText) m_pixels = shrunkHorizontally(*m_pixels);
        }
    }
    // Null if the bounds were empty, in which case there is nothing to draw.
    if (!m_pixels) return;
    painter.keepAlive(m_pixels);
    // Scale and rotation are already in the pixels; applying them again would distort the picture.
    RenderState placed = state;
    placed.matrix = Matrix::translation(state.matrix.tx, state.matrix.ty);
    painter.drawPicture(*m_pixels, m_pixels->area(), placed,
                        Matrix::translation(m_bounds.left, m_bounds.top));
}

}  // namespace qor
