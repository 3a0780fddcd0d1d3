#pragma once

#include <optional>
#include <vector>

#include "base/geometry.h"

namespace qor {

// Checks the straight line between two cells before a path is searched. If nothing is in the way, no search
// is needed. Otherwise only the part around the obstacles is searched.
class GeometricPathfinding {
public:
    GeometricPathfinding(int width, int height, std::vector<PseudoPolygon> obstacles);

    void _changeWalkable(GridPoint cell, bool walkable);

    // The search can start and end at these cells, which are closer to the obstacles. An empty value means
    // the original start or goal.
    struct Ends {
        std::optional<GridPoint> start;
        std::optional<GridPoint> goal;
    };
    // Returns nothing if the line is free.
    std::optional<Ends> _getGeometricPathOptimalizeForAstar(GridPoint start, GridPoint goal) const;

private:
    struct Intersections;
    void intersectPolygons(const Line& line, Intersections& intersections) const;
    void intersectBlockedTiles(const Line& line, Intersections& intersections) const;

    int m_width;
    std::vector<PseudoPolygon> m_obstacles;
    std::vector<int> m_blockedTiles;         // indices of blocked tiles, row by row, ascending
    std::vector<IntPoint> m_blockedCentres;  // pixels, of the same tiles
};

}  // namespace qor
