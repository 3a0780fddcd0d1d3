/*
 * Answers queued path requests and tests whether a cell would cut a route. A request goes through
 * the stored results, the line of sight, the path cache and finally the graph search, and stops at
 * the first that settles it. Changes of walkability go through one method, which keeps the graph,
 * the line of sight and both caches consistent. The blocking test searches the graph directly.
 */
#include "world/map/pathfinding_controler.h"

#include <algorithm>

#include "world/map/map_definition.h"

namespace qor {

PathfindingControler::PathfindingControler(const MapDefinition& map)
    : m_graph(map.dimensions->gridWidth, map.dimensions->gridHeight),
      m_lineOfSight(map.dimensions->gridWidth, map.dimensions->gridHeight, map.pseudoPolygons),
      m_pathCache(map.dimensions->gridWidth, map.dimensions->gridHeight) {
    for (const GridPoint cell : map._getUnwalkablePositions()) changeWalkable(cell, false);
}

void PathfindingControler::changeWalkable(GridPoint cell, bool walkable) {
    // The cache and the line of sight index by cell without a range test, so cells outside the
    // grid must stop here.
    if (!m_graph.contains(cell)) return;
    // One changed cell can affect any complete result, so all are dropped, while the path cache
    // loses only paths on or next to the cell.
    m_results.clear();
    m_pathCache._mapModify(cell);
    m_graph._setWalkable(cell, walkable);
    m_lineOfSight._changeWalkable(cell, walkable);
}

void PathfindingControler::_tickPathfindingControler() {
    // The index and the copied request stay usable if a requester adds to the queue during its
    // callback. Such requests are answered in the same call.
    for (size_t i = 0; i < m_queue.size(); ++i) {
        const Request request = m_queue[i];
        request.requester->_pathfindingFound(
            pathBetween(request.from, request.requester->_getPathfindingPoint()));
    }
    m_queue.clear();
}

const std::vector<GridPoint>& PathfindingControler::pathBetween(GridPoint from, GridPoint to) {
    from = m_graph.nearestInside(from);
    to = m_graph.nearestInside(to);
    const uint64_t key = static_cast<uint64_t>(m_graph._getTileIndex(from)) << 32 | m_graph._getTileIndex(to);
    const auto known = m_results.find(key);
    return known != m_results.end() ? known->second
                                    : m_results.emplace(key, findPath(from, to)).first->second;
}

std::vector<GridPoint> PathfindingControler::findPath(GridPoint from, GridPoint to) {
    const auto ends = m_lineOfSight._getGeometricPathOptimalizeForAstar(from, to);
    // A free line needs just its two ends, even if they are the same cell.
    if (!ends) return {from, to};

    const GridPoint start = ends->start.value_or(from), goal = ends->goal.value_or(to);
    std::vector<GridPoint> path;
    if (const auto* found = m_pathCache._getFoundedPath(start, goal)) {
        path = *found;
    } else {
        m_graph._getPath(start, goal, path);
        // A search can end short of the goal; such partial paths aren't cached.
        if (path.back() == goal) m_pathCache._addPath(start, goal, path);
    }
    // The original ends are put back around the searched part. `path` is a copy, so the cached
    // path stays without them.
    if (ends->goal) path.push_back(to);
    if (ends->start) path.insert(path.begin(), from);
    return path;
}

std::vector<GridPoint> PathfindingControler::_getPathFromAstar(GridPoint from, GridPoint to) {
    std::vector<GridPoint> path;
    m_graph._getPath(m_graph.nearestInside(from), m_graph.nearestInside(to), path);
    return path;
}

bool PathfindingControler::_isItBlocking(GridPoint cell, GridPoint from, GridPoint to) {
    const std::vector<GridPoint> path = _getPathFromAstar(from, to);
    const bool isOnPath = std::find(path.begin(), path.end(), cell) != path.end();
    // Skip cells that are blocked already: the code below would make them walkable.
    if (!isOnPath || !m_graph._isWalkable(cell)) return false;
    // The graph is changed directly and restored afterwards, so the caches stay valid. Cells off
    // the current path returned earlier, because that path would remain open.
    m_graph._setWalkable(cell, false);
    const GridPoint reached = _getPathFromAstar(from, to).back();
    m_graph._setWalkable(cell, true);
    return reached != to;
}

}  // namespace qor
