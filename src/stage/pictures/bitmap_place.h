#pragma once

#include "display/canvas.h"
#include "display/container.h"
#include "stage/pictures/render_factory.h"

namespace qor {

// A canvas that covers the whole battlefield. Its square tiles are created when something is drawn on them.
class BitmapPlace : public Container {
public:
    struct Element {
        explicit Element(int size) : canvas(size, size) {}
        Canvas canvas;
        int _activatedTime = 0;  // the drawings on the tile fade for this many more updates
        int linePixels = 0;      // number of visible pixels that BitmapLine has drawn
    };

    BitmapPlace(int width, int height, int tileSize);

    // Applies `fade` every `period` updates, but only to tiles that were changed within the last `activeTime`
    // updates.
    void _setBitmapFilters(const PictureFilter& fade, int period, int activeTime);
    void _update();

    // Draws a frame with its top left corner at `corner`.
    void _drawToBitmapBitmapData(const RenderPrototype& picture, int frame, IntPoint corner);

    // Returns the tile that contains the point, or null outside the canvas.
    Element* _getBitmapPlaceElement(IntPoint at);

private:
    const int m_tileSize, m_columns, m_rows;
    // Row by row. Null until something is drawn on the tile.
    std::vector<std::unique_ptr<Element>> m_elements;
    PictureFilter m_filter;
    int m_period = 0, m_activeTime = 0, m_updates = 0;
};

// Draws the thin trails of projectiles, which fade out.
class BitmapLine : public Container {
public:
    BitmapLine(int width, int height);

    // Draws a line that ends just before `to`, where the next line of the trail begins.
    void _drawLine(IntPoint from, IntPoint to, uint32_t color);
    // Fades all lines. A line disappears after at most 15 updates.
    void _update();

private:
    struct Pixel {
        BitmapPlace::Element* element;
        Point at;  // position on the tile
        uint32_t color;
    };

    void addPixel(Point at, uint32_t color);
    static void drawPixel(const Pixel& pixel);

    BitmapPlace m_canvas;
    std::vector<Pixel> m_pixels;  // the oldest first
};

}  // namespace qor
