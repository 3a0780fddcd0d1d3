#include "world/map/pathfinding_controler.h"

#include <algorithm>

#include "world/map/map_definition.h"

namespace qor {

PathfindingControler::PathfindingControler(const MapDefinition& map)
    : m_graph(map.dimensions->gridWidth, map.dimensions->gridHeight),
      m_straight(map.dimensions->gridWidth, map.dimensions->gridHeight, map.pseudoPolygons),
      m_found(map.dimensions->gridWidth, map.dimensions->gridHeight) {
    for (const GridPoint cell : map._getUnwalkablePositions()) changeWalkable(cell, false);
}

void PathfindingControler::changeWalkable(GridPoint cell, bool walkable) {
    if (!m_graph.contains(cell)) return;
    m_answers.clear();
    m_found._mapModify(cell);
    m_graph._setWalkable(cell, walkable);
    m_straight._changeWalkable(cell, walkable);
}

void PathfindingControler::_tickPathfindingControler() {
    for (size_t i = 0; i < m_queue.size(); ++i) {
        const Request request = m_queue[i];
        request.seeker->_pathfindingFound(answer(request.from, request.seeker->_getPathfindingPoint()));
    }
    m_queue.clear();
}

const std::vector<GridPoint>& PathfindingControler::answer(GridPoint from, GridPoint to) {
    from = m_graph.nearestInside(from);
    to = m_graph.nearestInside(to);
    const uint64_t key = static_cast<uint64_t>(m_graph._getTileIndex(from)) << 32 | m_graph._getTileIndex(to);
    const auto known = m_answers.find(key);
    return known != m_answers.end() ? known->second : m_answers.emplace(key, findWay(from, to)).first->second;
}

std::vector<GridPoint> PathfindingControler::findWay(GridPoint from, GridPoint to) {
    const auto ends = m_straight._getGeometricPathOptimalizeForAstar(from, to);
    if (!ends) return {from, to};

    const GridPoint start = ends->start.value_or(from), goal = ends->goal.value_or(to);
    std::vector<GridPoint> way;
    if (const auto* found = m_found._getFoundedPath(start, goal)) {
        way = *found;
    } else {
        m_graph._getPath(start, goal, way);
        if (way.back() == goal) m_found._addPath(start, goal, way);
    }
    if (ends->goal) way.push_back(to);
    if (ends->start) way.insert(way.begin(), from);
    return way;
}

std::vector<GridPoint> PathfindingControler::_getPathFromAstar(GridPoint from, GridPoint to) {
    std::vector<GridPoint> way;
    m_graph._getPath(m_graph.nearestInside(from), m_graph.nearestInside(to), way);
    return way;
}

bool PathfindingControler::_isItBlocking(GridPoint cell, GridPoint from, GridPoint to) {
    const std::vector<GridPoint> way = _getPathFromAstar(from, to);
    const bool isOnWay = std::find(way.begin(), way.end(), cell) != way.end();
    // A blocked cell could not be put back as it was: it may know its neighbours of former times.
    if (!isOnWay || !m_graph._isWalkable(cell)) return false;
    m_graph._setWalkable(cell, false);
    const GridPoint reached = _getPathFromAstar(from, to).back();
    m_graph._setWalkable(cell, true);
    return reached != to;
}

}  // namespace qor
