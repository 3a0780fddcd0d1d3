#pragma once

#include <unordered_map>
#include <vector>

#include "base/point.h"
#include "world/map/line_of_sight.h"
#include "world/map/path_cache.h"
#include "world/map/tile_graph.h"

namespace qor {

class MapDefinition;

// Who waits for a way. It is known by its address until the battle ends.
class IPathRequester {
public:
    virtual ~IPathRequester() = default;
    virtual GridPoint _getPathfindingPoint() = 0;  // the goal, read when the search starts
    // From the start to the goal, or to the cell nearest to it. The cells live for this call only.
    virtual void _pathfindingFound(const std::vector<GridPoint>& way) = 0;
};

// Ways over the ground. Units ask during a tick and are answered, in the order of asking, at its end.
class PathfindingControler {
public:
    explicit PathfindingControler(const MapDefinition& map);

    void _findPathToWaypointAsynch(IPathRequester& seeker, GridPoint from) {
        m_queue.push_back({&seeker, from});
    }
    void _tickPathfindingControler();

    // The shortest way over the tiles, with neither short cuts nor what was found before.
    std::vector<GridPoint> _getPathFromAstar(GridPoint from, GridPoint to);
    void _tileFilled(GridPoint cell) { changeWalkable(cell, false); }
    void _tileIsFree(GridPoint cell) { changeWalkable(cell, true); }
    // Would a building there leave no way? Decided by the tiles alone, and leaves no trace.
    bool _isItBlocking(GridPoint cell, GridPoint from, GridPoint to);

private:
    struct Request {
        IPathRequester* seeker;
        GridPoint from;
    };

    const std::vector<GridPoint>& answer(GridPoint from, GridPoint to);
    std::vector<GridPoint> findWay(GridPoint from, GridPoint to);
    void changeWalkable(GridPoint cell, bool walkable);

    TileGraph m_graph;
    GeometricPathfinding m_straight;
    FoundedPath m_found;
    std::unordered_map<uint64_t, std::vector<GridPoint>> m_answers;  // as long as no tile changes
    std::vector<Request> m_queue;
};

}  // namespace qor
