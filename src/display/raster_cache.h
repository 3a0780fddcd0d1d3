#pragma once

#include <cairo.h>

#include <functional>

#include "display/painter.h"

namespace qor {

// A Cairo context that draws on a bitmap.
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

// Caches the pixels of a text or vector drawing. They are drawn in the resolution of the screen, and again
// only when the content, scale or rotation changes.
class RasterCache {
public:
    // `isText` positions glyphs between whole pixels. Cairo rounds their positions, which makes the spacing
    // uneven.
    explicit RasterCache(bool isText = false) : m_isText(isText) {}

    // `area` is the bounding box of what `draw` draws, in the object's coordinates. Change `version` when the
    // content changes.
    void paint(Painter& painter, const RenderState& state, const Rectangle& area, uint64_t version,
               const std::function<void(cairo_t*)>& draw);

private:
    bool m_isText;
    std::shared_ptr<BitmapData> m_pixels;
    Matrix m_matrix = {0, 0, 0, 0, 0, 0};
    PixelRect m_bounds;
    uint64_t m_version = 0;
};

}  // namespace qor
