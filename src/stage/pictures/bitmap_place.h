#pragma once

#include "display/canvas.h"
#include "display/container.h"
#include "stage/pictures/render_factory.h"

namespace qor {

// A canvas that covers the whole battlefield, for example for scorch marks. It consists of square tiles,
// which are created when something is drawn on them.
class BitmapPlace : public Container {
public:
    struct Element {
        explicit Element(int size) : canvas(size, size) {}
        Canvas canvas;
        int _activatedTime = 0;  // remaining updates in which the tile may be filtered
        int linePixels = 0;      // number of visible pixels of BitmapLine on this tile
    };

    BitmapPlace(int width, int height, int tileSize);

    // Applies the filter every `period` updates, but only to tiles on which something was drawn within the
    // last `activeTime` updates.
    void _setBitmapFilters(const PictureFilter& fade, int period, int activeTime);
    void _update();

    // Draws a frame with its top left corner at `corner`.
    void _drawToBitmapBitmapData(const RenderPrototype& picture, int frame, IntPoint corner);

    // Returns the tile that contains the point, or null if the point is outside the canvas.
    Element* _getBitmapPlaceElement(IntPoint at);

private:
    const int m_tileSize, m_columns, m_rows;
    // The tiles, row by row. Null until something is drawn on the tile.
    std::vector<std::unique_ptr<Element>> m_elements;
    PictureFilter m_filter;
    int m_period = 0, m_activeTime = 0, m_updates = 0;
};

// Draws the thin trails of projectiles, which fade out.
class BitmapLine : public Container {
public:
    BitmapLine(int width, int height);

    // Draws a line that is one pixel of the layout wide. It ends before `to`, where the next line begins.
    void _drawLine(IntPoint from, IntPoint to, uint32_t color);
    // Makes all lines more transparent. A line disappears after at most 15 updates.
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
    std::vector<Pixel> m_pixels;  // all visible pixels, the oldest first
};

}  // namespace qor
