#pragma once

#include "base/number.h"

namespace qor {

// A position or vector in pixels, on the battlefield or the screen. Y grows downward.
struct Point {
    double x = 0;
    double y = 0;
    bool operator==(const Point&) const = default;
};

// A position or vector in whole pixels.
struct IntPoint {
    int _x = 0;
    int _y = 0;
    bool operator==(const IntPoint&) const = default;
    IntPoint operator+(IntPoint other) const { return {_x + other._x, _y + other._y}; }
};

// A cell of the map's grid: `_x` is the column, `_y` the row.
struct GridPoint {
    int _x = 0;
    int _y = 0;
    bool operator==(const GridPoint&) const = default;
};

// These functions convert between cells and pixels. `tile` is the width and height of a cell in pixels. The
// centre of a cell is rounded up.
IntPoint _gridToScreenCenter(GridPoint cell, int tile);
IntPoint _screenTopLeftScreenGrid(GridPoint cell, int tile);
GridPoint _screenToGrid(IntPoint pixel, int tile);
IntPoint _screenCenterScreen(IntPoint pixel, int tile);
IntPoint _screenTopLeftScreen(IntPoint pixel, int tile);

}  // namespace qor
