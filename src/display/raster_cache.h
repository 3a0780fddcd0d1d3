#pragma once

#include <cairo.h>

#include <functional>

#include "display/painter.h"

namespace qor {

// A pen on a bitmap's pixels.
class CairoContext {
public:
    explicit CairoContext(BitmapData& bitmap);
    ~CairoContext();
    CairoContext(const CairoContext&) = delete;
    CairoContext& operator=(const CairoContext&) = delete;
    operator cairo_t*() const { return m_pen; }

private:
    BitmapData& m_bitmap;
    cairo_surface_t* m_surface;
    cairo_t* m_pen;
};

// What lines and letters look like at one size: drawn as sharp as the screen allows, and kept for as long as
// content and size stay the same.
class RasterCache {
public:
    // Letters stand where they belong between pixels. Cairo alone puts each on a whole one, which pushes some
    // together and others apart.
    explicit RasterCache(bool letters = false) : m_letters(letters) {}

    // `draw` draws the content, which lies within `area`, in its own coordinates.
    void paint(Painter& painter, const RenderState& state, const Rectangle& area, uint64_t version,
               const std::function<void(cairo_t*)>& draw);

private:
    bool m_letters;
    std::shared_ptr<BitmapData> m_pixels;
    Matrix m_matrix = {0, 0, 0, 0, 0, 0};
    PixelRect m_area;
    uint64_t m_version = 0;
};

}  // namespace qor
