/*
 * Converts between cells and pixels with integer arithmetic; the pixel-to-pixel functions snap by
 * going through the cell.
 */
#include "base/point.h"

namespace qor {

static int centre(int tile) { return (tile + 1) / 2; }

IntPoint _gridToScreenCenter(GridPoint cell, int tile) {
    return {cell._x * tile + centre(tile), cell._y * tile + centre(tile)};
}

IntPoint _screenTopLeftScreenGrid(GridPoint cell, int tile) { return {cell._x * tile, cell._y * tile}; }

GridPoint _screenToGrid(IntPoint pixel, int tile) { return {pixel._x / tile, pixel._y / tile}; }

// With a tile of 25, pixel 60 lies in cell 2, whose centre is 2 * 25 + 13 = 63.
IntPoint _screenCenterScreen(IntPoint pixel, int tile) {
    return _gridToScreenCenter(_screenToGrid(pixel, tile), tile);
}

IntPoint _screenTopLeftScreen(IntPoint pixel, int tile) {
    return _screenTopLeftScreenGrid(_screenToGrid(pixel, tile), tile);
}

}  // namespace qor
