#pragma once

#include "display/canvas.h"
#include "display/container.h"
#include "stage/pictures/render_factory.h"

namespace qor {

// A canvas over the whole battlefield, for marks that stay. It is cut into squares, made when something is
// drawn into them.
class BitmapPlace : public Container {
public:
    struct Element {
        explicit Element(int size) : canvas(size, size) {}
        Canvas canvas;
        int _activatedTime = 0;  // updates for which it is still filtered
        int linePixels = 0;      // seen in it
    };

    BitmapPlace(int width, int height, int tileSize);

    // Squares into which something was drawn in the last `activeTime` updates are filtered every `period`
    // updates.
    void _setBitmapFilters(const PictureFilter& fade, int period, int activeTime);
    void _update();

    // The frame's first corner comes to this place.
    void _drawToBitmapBitmapData(const RenderPrototype& picture, int frame, IntPoint corner);

    // The square around a point; none beside the canvas.
    Element* _getBitmapPlaceElement(IntPoint at);

private:
    const int m_tileSize, m_columns, m_rows;
    std::vector<std::unique_ptr<Element>> m_elements;  // row by row
    PictureFilter m_filter;
    int m_period = 0, m_activeTime = 0, m_updates = 0;
};

// The thin trails of flying shots.
class BitmapLine : public Container {
public:
    BitmapLine(int width, int height);

    // As wide as a pixel of the layout. Without its last one: the next line begins there.
    void _drawLine(IntPoint from, IntPoint to, uint32_t color);
    // Each line is gone after 15 updates.
    void _update();

private:
    struct Pixel {
        BitmapPlace::Element* element;
        Point at;  // in it
        uint32_t color;
    };

    void set(Point at, uint32_t color);
    static void colour(const Pixel& pixel);

    BitmapPlace m_canvas;
    std::vector<Pixel> m_pixels;  // that are seen, the oldest first
};

}  // namespace qor
