#pragma once

#include "display/raster_cache.h"

namespace qor {

// Lines, areas and gradients, drawn with Cairo's own calls and sharp at every size. The pointer finds its
// box.
class Shape : public DisplayObject {
public:
    Shape();
    ~Shape() override;

    // To add to the drawing. Ask for it anew whenever you draw; it belongs to the shape.
    cairo_t* pen();
    void clear();

    Rectangle localBounds() const override;
    void paint(Painter& painter, const RenderState& state) const override;

private:
    void begin();

    cairo_surface_t* m_drawing = nullptr;
    cairo_t* m_pen = nullptr;
    uint64_t m_version = 1;
    mutable uint64_t m_measured = 0;  // the version that m_area belongs to
    mutable Rectangle m_area;
    mutable RasterCache m_raster;
};

// The colour for the pen, ARGB.
void setColor(cairo_t* pen, uint32_t color);

}  // namespace qor
