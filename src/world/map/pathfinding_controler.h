#pragma once

#include <vector>

#include "base/point.h"

namespace qor {

class MapDefinition;

// Who waits for a way. It is known by its address until the battle ends.
class IWaySeeker {
public:
    virtual ~IWaySeeker() = default;
    virtual GridPoint _getPathfindingPoint() = 0;  // the goal, read when the search starts
    // From the start to the goal, or to the cell nearest to it. The cells live for this call only.
    virtual void _pathfindingFound(const std::vector<GridPoint>& way) = 0;
};

// Ways over the ground. Units ask during a tick and are answered, in the order of asking, at its end.
class PathfindingControler {
public:
    explicit PathfindingControler(const MapDefinition& map);

    void _findPathToWaypointAsynch(IWaySeeker& seeker, GridPoint from);
    void _stopWaitForPathfinding(IWaySeeker& seeker);  // takes back its first request
    void _tickPathfindingControler();

    std::vector<GridPoint> _getPathFromAstar(GridPoint from, GridPoint to);
    void _tileFilled(GridPoint cell);
    void _tileIsFree(GridPoint cell);
    void _changeWalkableForTest(GridPoint cell, bool walkable);
};

}  // namespace qor
