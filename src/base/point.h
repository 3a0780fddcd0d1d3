#pragma once

#include "base/number.h"

namespace qor {

// A position or vector in pixels. Y grows downward.
struct Point {
    double x = 0;
    double y = 0;
    bool operator==(const Point&) const = default;
};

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

// These functions convert between cells of the map's grid and pixels of the battlefield. `tile` is the size
// of a cell in pixels. Half of an odd size is rounded up.
IntPoint _gridToScreenCenter(GridPoint cell, int tile);
IntPoint _screenTopLeftScreenGrid(GridPoint cell, int tile);
GridPoint _screenToGrid(IntPoint pixel, int tile);
IntPoint _screenCenterScreen(IntPoint pixel, int tile);
IntPoint _screenTopLeftScreen(IntPoint pixel, int tile);

}  // namespace qor
