#pragma once

#include <optional>
#include <vector>

#include "base/geometry.h"

namespace qor {

// Shortens path searches. If the straight line to the goal is free, no search is needed. Otherwise only the
// part around the obstacles is searched.
class GeometricPathfinding {
public:
    GeometricPathfinding(int width, int height, std::vector<PseudoPolygon> obstacles);

    void _changeWalkable(GridPoint cell, bool walkable);

    // The part of a path that must still be searched. An empty value means the original start or goal.
    struct Ends {
        std::optional<GridPoint> start;
        std::optional<GridPoint> goal;
    };
    // Returns nothing if the straight line has no obstacles.
    std::optional<Ends> _getGeometricPathOptimalizeForAstar(GridPoint start, GridPoint goal) const;

private:
    struct Intersections;
    void intersectPolygons(const Line& line, Intersections& intersections) const;
    void intersectBlockedTiles(const Line& line, Intersections& intersections) const;

    int m_width;
    std::vector<PseudoPolygon> m_obstacles;
    std::vector<int> m_blockedTiles;         // row * m_width + column, in ascending order
    std::vector<IntPoint> m_blockedCentres;  // pixels
};

}  // namespace qor
