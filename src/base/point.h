#pragma once

#include "base/number.h"

namespace qor {

// A place on the battlefield or on the screen, in pixels; y grows downward.
struct Point {
    double x = 0;
    double y = 0;
    bool operator==(const Point&) const = default;
};

// The same in whole pixels.
struct IntPoint {
    int _x = 0;
    int _y = 0;
    bool operator==(const IntPoint&) const = default;
    IntPoint operator+(IntPoint way) const { return {_x + way._x, _y + way._y}; }
};

// A cell of the map's grid: column and row.
struct GridPoint {
    int _x = 0;
    int _y = 0;
    bool operator==(const GridPoint&) const = default;
};

// Conversions between cells and pixels for square tiles. The centre of a tile lies half its edge from its
// corner, rounded up.
IntPoint _gridToScreenCenter(GridPoint cell, int tile);
IntPoint _screenTopLeftScreenGrid(GridPoint cell, int tile);
GridPoint _screenToGrid(IntPoint pixel, int tile);
IntPoint _screenCenterScreen(IntPoint pixel, int tile);
IntPoint _screenTopLeftScreen(IntPoint pixel, int tile);

}  // namespace qor
