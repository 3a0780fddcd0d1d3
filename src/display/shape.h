#pragma once

#include "display/raster_cache.h"

namespace qor {

// A vector drawing, made with Cairo's functions and sharp at every scale. Hit tests use its bounding box.
class Shape : public DisplayObject {
public:
    Shape();
    ~Shape() override;

    // Returns the Cairo context to draw with. Call it before each change, because it also marks the shape as
    // changed.
    cairo_t* pen();
    void clear();

    Rectangle localBounds() const override;
    void paint(Painter& painter, const RenderState& state) const override;

private:
    void startDrawing();

    cairo_surface_t* m_drawing = nullptr;
    cairo_t* m_pen = nullptr;
    uint64_t m_version = 1;
    mutable uint64_t m_boundsVersion = 0;  // the version for which m_bounds was computed
    mutable Rectangle m_bounds;
    mutable RasterCache m_cache;
};

// Sets the colour (ARGB) for the following calls.
void setColor(cairo_t* pen, uint32_t color);

}  // namespace qor
