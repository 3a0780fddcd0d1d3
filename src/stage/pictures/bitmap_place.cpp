/*
 * Draws lasting marks and fading trails on a grid of tiles that are created on demand. BitmapPlace
 * splits a picture among the tiles it touches and can filter recently changed tiles from time to
 * time. BitmapLine uses such a grid for its trails, but keeps a list of their pixels and fades
 * each one itself. Its pixels point to tiles, which works because a tile stays in place once
 * created.
 */
#include "stage/pictures/bitmap_place.h"

#include <cstdlib>

#include "display/bitmap.h"

namespace qor {

// Rounds up so that the edge is covered: with tiles of 200, a width of 1001 needs 6 columns.
BitmapPlace::BitmapPlace(int width, int height, int tileSize)
    : m_tileSize(tileSize),
      m_columns((width + tileSize - 1) / tileSize),
      m_rows((height + tileSize - 1) / tileSize),
      m_elements(static_cast<size_t>(m_columns) * m_rows) {}

void BitmapPlace::_setBitmapFilters(const PictureFilter& fade, int period, int activeTime) {
    m_filter = fade;
    m_period = period;
    m_activeTime = activeTime;
}

void BitmapPlace::_update() {
    // Without a filter the period is 0, which would also be an invalid divisor below.
    if (m_period == 0) return;
    int turn = ++m_updates;  // different for each tile, so that not all tiles are filtered in the same update
    // `turn` advances for missing tiles too, so each tile keeps its own turn. With period 3, the
    // second tile is filtered in update 1 and the first in update 2. The countdown stands before
    // the test of the turn, so it runs in every update.
    for (const auto& element : m_elements)
        if (++turn;
            element && element->_activatedTime > 0 && --element->_activatedTime > 0 && turn % m_period == 0)
            m_filter.applyTo(element->canvas.pixels());
}

void BitmapPlace::_drawToBitmapBitmapData(const RenderPrototype& picture, int frame, IntPoint corner) {
    const auto& [part, offset] = picture.frame(frame);
    const IntPoint to = corner + offset;
    SheetBitmap mark(picture.sheet);
    mark.sourceRect = part;
    IntPoint tile;  // the tile's top left corner
    // Starts at the tile that contains the corner. For x = 390, width 30 and tiles of 200, the
    // loop visits 200 and 400 and draws the picture at 190 and -10 on them.
    for (tile._y = to._y - to._y % m_tileSize; tile._y < to._y + part.height(); tile._y += m_tileSize)
        for (tile._x = to._x - to._x % m_tileSize; tile._x < to._x + part.width(); tile._x += m_tileSize)
            if (Element* element = _getBitmapPlaceElement(tile)) {
                element->canvas.pixels().draw(
                    mark, Canvas::scale() * Matrix::translation(to._x - tile._x, to._y - tile._y));
                element->_activatedTime = m_activeTime;
            }
}

BitmapPlace::Element* BitmapPlace::_getBitmapPlaceElement(IntPoint at) {
    const int column = at._x / m_tileSize, row = at._y / m_tileSize;
    // The point itself is tested for negative values because division truncates: -30 / 200 is 0
    // and would pass as the first column.
    if (at._x < 0 || at._y < 0 || column >= m_columns || row >= m_rows) return nullptr;
    auto& element = m_elements[static_cast<size_t>(row) * m_columns + column];
    if (!element) {
        element = std::make_unique<Element>(m_tileSize);
        element->canvas.moveTo(IntPoint{column * m_tileSize, row * m_tileSize});
        add(element->canvas);
    }
    return element.get();
}

BitmapLine::BitmapLine(int width, int height) : m_canvas(width, height, 200) { add(m_canvas); }

void BitmapLine::_drawLine(IntPoint from, IntPoint to, uint32_t color) {
    const int width = to._x - from._x, height = to._y - from._y;
    const int density = Sheet::density();
    // One step per device pixel of the longer side. From (0, 0) to (4, 2) at density 1, x runs 0,
    // 1, 2, 3 and y runs 0, 0, 1, 1. If both ends coincide, there are no steps and `along` never
    // divides by zero.
    const int steps = std::max(std::abs(width), std::abs(height)) * density;
    const auto along = [&](int length, int step) {
        return double(length * density * step / steps) / density;
    };
    for (int i = 0; i < steps; ++i) addPixel({from._x + along(width, i), from._y + along(height, i)}, color);
}

void BitmapLine::addPixel(Point at, uint32_t color) {
    BitmapPlace::Element* element =
        m_canvas._getBitmapPlaceElement({toInt32(std::floor(at.x)), toInt32(std::floor(at.y))});
    if (!element) return;
    m_pixels.push_back({element, {at.x - element->canvas.x, at.y - element->canvas.y}, color});
    drawPixel(m_pixels.back());
    element->canvas.visible = true;
    // Must equal the number of entries in m_pixels for this tile, since _update hides the tile
    // when the count reaches 0.
    ++element->linePixels;
}

void BitmapLine::drawPixel(const Pixel& pixel) {
    BitmapData& pixels = pixel.element->canvas.pixels();
    const int density = Sheet::density(), x = toInt32(pixel.at.x * density),
              y = toInt32(pixel.at.y * density);
    pixels.fill({x, y, x + density, y + density}, pixel.color);
}

void BitmapLine::_update() {
    constexpr uint32_t FADE = 17u << 24;
    // Where lines cross, the newer line is written last, so its colour stays.
    for (Pixel& pixel : m_pixels) {
        // Subtracts from the alpha byte alone and keeps the colour; the comparison prevents
        // wrapping below zero. Alpha 40 goes to 23, 6 and 0.
        pixel.color = pixel.color > FADE ? pixel.color - FADE : 0;
        drawPixel(pixel);
        // The count drops only for a pixel that has just vanished, thanks to the order of the two
        // tests.
        if (pixel.color >> 24 != 0 || --pixel.element->linePixels > 0) continue;
        pixel.element->canvas.visible = false;
        // Clear the whole tile: if it was scaled to a new window size, the trail's colour may have spread to
        // neighbouring pixels.
        pixel.element->canvas.pixels().fill(0);
    }
    // Uses the same test as the loop, so that a vanished pixel isn't counted down again in the
    // next update.
    std::erase_if(m_pixels, [](const Pixel& pixel) { return pixel.color >> 24 == 0; });
}

}  // namespace qor
