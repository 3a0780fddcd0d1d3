#pragma once

#include <unordered_map>
#include <vector>

#include "base/point.h"
#include "world/map/line_of_sight.h"
#include "world/map/path_cache.h"
#include "world/map/tile_graph.h"

namespace qor {

class MapDefinition;

// The requester must exist until its path has been found.
class IPathRequester {
public:
    virtual ~IPathRequester() = default;
    virtual GridPoint _getPathfindingPoint() = 0;  // the goal; read when the search starts
    // `path` leads to the goal, or to the nearest cell that can be reached. It is valid only during this
    // call.
    virtual void _pathfindingFound(const std::vector<GridPoint>& path) = 0;
};

// Finds paths for ground units, at the end of the tick in which they are requested.
class PathfindingControler {
public:
    explicit PathfindingControler(const MapDefinition& map);

    void _findPathToWaypointAsynch(IPathRequester& requester, GridPoint from) {
        m_queue.push_back({&requester, from});
    }
    void _tickPathfindingControler();

    // Searches with A*, without the line-of-sight check and the cache.
    std::vector<GridPoint> _getPathFromAstar(GridPoint from, GridPoint to);
    void _tileFilled(GridPoint cell) { changeWalkable(cell, false); }
    void _tileIsFree(GridPoint cell) { changeWalkable(cell, true); }
    // Whether a building on the cell would block every path between `from` and `to`.
    bool _isItBlocking(GridPoint cell, GridPoint from, GridPoint to);

private:
    struct Request {
        IPathRequester* requester;
        GridPoint from;
    };

    const std::vector<GridPoint>& pathBetween(GridPoint from, GridPoint to);
    std::vector<GridPoint> findPath(GridPoint from, GridPoint to);
    void changeWalkable(GridPoint cell, bool walkable);

    TileGraph m_graph;
    GeometricPathfinding m_lineOfSight;
    FoundedPath m_pathCache;
    // The paths found since the last change of a tile, by start and goal.
    std::unordered_map<uint64_t, std::vector<GridPoint>> m_results;
    std::vector<Request> m_queue;
};

}  // namespace qor
