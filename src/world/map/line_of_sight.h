#pragma once

#include <optional>
#include <vector>

#include "base/geometry.h"

namespace qor {

// Looks along the straight line between two cells before anything is searched: often nothing is in the way,
// and else only the stretch around the obstacles needs a search.
class GeometricPathfinding {
public:
    GeometricPathfinding(int width, int height, std::vector<PseudoPolygon> obstacles);

    void _changeWalkable(GridPoint cell, bool walkable);

    // Cells nearer to the obstacles from which, and to which, to search in place of the ends. Either may
    // stay.
    struct Ends {
        std::optional<GridPoint> start;
        std::optional<GridPoint> goal;
    };
    // None when the line is free.
    std::optional<Ends> _getGeometricPathOptimalizeForAstar(GridPoint start, GridPoint goal) const;

private:
    struct Contacts;
    void meetPolygons(const Line& line, Contacts& contacts) const;
    void meetCircles(const Line& line, Contacts& contacts) const;

    int m_width;
    std::vector<PseudoPolygon> m_obstacles;
    std::vector<int> m_blocked;       // indices of blocked tiles, row by row, ascending
    std::vector<IntPoint> m_centres;  // of the same tiles
};

}  // namespace qor
