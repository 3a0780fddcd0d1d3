#pragma once

#include "display/raster_cache.h"

namespace qor {

// A vector drawing, sharp at every scale. Hit tests use its bounding box.
class Shape : public DisplayObject {
public:
    Shape();
    ~Shape() override;

    // Call this before each change, because it also marks the shape as changed.
    cairo_t* pen();
    void clear();

    Rectangle localBounds() const override;
    void paint(Painter& painter, const RenderState& state) const override;

private:
    void startDrawing();

    cairo_surface_t* m_drawing = nullptr;
    cairo_t* m_pen = nullptr;
    uint64_t m_version = 1;
    mutable uint64_t m_boundsVersion = 0;  // the m_version for which m_bounds was computed
    mutable Rectangle m_bounds;
    mutable RasterCache m_cache;
};

// `color` is ARGB.
void setColor(cairo_t* pen, uint32_t color);

}  // namespace qor
