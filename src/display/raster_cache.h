#pragma once

#include <cairo.h>

#include <functional>

#include "display/painter.h"

namespace qor {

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

// Caches a text or vector drawing as a bitmap in the resolution of the screen.
class RasterCache {
public:
    // If `isText` is true, letters can lie between whole pixels, which keeps their spacing even.
    explicit RasterCache(bool isText = false) : m_isText(isText) {}

    // Draws the cached bitmap. Calls `draw` to redraw it if `version`, the scale or the rotation has changed.
    // `area` is the drawing's bounding box, in the object's coordinates.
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
