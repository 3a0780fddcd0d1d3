/*
 * Keeps one known route per map position and answers from it; only for a walkable cell on that
 * route does it block the cell for a moment, search again and reopen it.
 */
#include "world/map/route_caching.h"

#include <algorithm>

namespace qor {

RouteCaching::RouteCaching(MapLogic& map) : m_map(map) {
    for (size_t position = 0; position < map._getMapDefinition().positions.size(); ++position)
        m_routes.push_back(search(static_cast<int>(position)));
}

RouteCaching::Ends RouteCaching::endsOf(int mapPosition) const {
    const PositionDefinition& position = m_map._getMapDefinition().positionOf(mapPosition);
    return {position.portals.front()->firstGridTile, position.finishPlaces.front()->gridCoordinate};
}

std::vector<GridPoint> RouteCaching::search(int mapPosition) const {
    const Ends ends = endsOf(mapPosition);
    return m_map._getPathfinding()._getPathFromAstar(ends.start, ends.goal);
}

bool RouteCaching::_isItBlocking(GridPoint cell, int mapPosition) {
    std::vector<GridPoint>& known = m_routes[mapPosition];
    PathfindingControler& ways = m_map._getPathfinding();
    const auto isOpen = [&](GridPoint passed) { return ways._isWalkable(passed); };
    // Tiles on the route may have been filled since the last question, and such a route proves
    // nothing.
    if (!std::all_of(known.begin(), known.end(), isOpen)) known = search(mapPosition);
    const bool isOnWay = std::find(known.begin(), known.end(), cell) != known.end();
    // A blocked cell could not be put back as it was: it may know its neighbours of former times.
    if (!isOnWay || !ways._isWalkable(cell)) return false;

    ways._changeWalkableForTest(cell, false);
    std::vector<GridPoint> detour = search(mapPosition);
    ways._changeWalkableForTest(cell, true);
    const Ends ends = endsOf(mapPosition);
    // With the goal cut off, the search still returns a path, to the nearest cell it can reach, so
    // the ends tell whether the way is open.
    if (detour.front() != ends.start || detour.back() != ends.goal) return true;
    // The detour avoids the cell, so it holds whether or not the tower is built.
    known = std::move(detour);
    return false;
}

}  // namespace qor
