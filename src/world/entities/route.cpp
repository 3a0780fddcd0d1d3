/*
 * Keeps a unit's waypoints and the cells that lead to the current one. The move module asks for a
 * path, `_pathfindingFound()` stores it, and `m_next` then walks through `m_way` until it equals
 * the size, which means that the way is empty. Targets are either fixed points or entities whose
 * position is looked up anew.
 */
#include "world/entities/route.h"

#include <algorithm>

#include "base/config.h"
#include "base/geometry.h"
#include "world/core/references.h"
#include "world/entities/entity.h"
#include "world/entities/move.h"
#include "world/map/map_logic.h"

namespace qor {

static constexpr int VERSION = 1;  // format version of all records in this file

void WaypointTargetPoint::serialize(Fields& fields) {
    fields.version(VERSION);
    fields.asObject<amf::GridPointRecord>(m_cell);
    fields.asObject<amf::IntPointRecord>(m_point);
}

WaypointTargetEntity::WaypointTargetEntity(Entity& entity)
    : m_entity(&entity), m_txId(entity._getTxID()), m_lastPoint(entity._getLogicalPositionAsIntPoint()) {}

void WaypointTargetEntity::serialize(Fields& fields) {
    fields.version(VERSION);
    // Only the id is stored. `_decode()` turns it back into a pointer.
    fields(m_txId);
}

bool WaypointTargetEntity::_decode(const ReferencesDictionary& references) {
    m_entity = references._getEntity(m_txId);
    if (!m_entity || !m_entity->isOnMap()) return false;
    m_lastPoint = m_entity->_getLogicalPositionAsIntPoint();
    return true;
}

IntPoint WaypointTargetEntity::_getPoint() {
    // Once the entity can't be used any more, the point stays where it was last seen by this call.
    if (_isActive()) m_lastPoint = m_entity->_getLogicalPositionAsIntPoint();
    return m_lastPoint;
}

GridPoint WaypointTargetEntity::_getPathfindingPoint() {
    return _screenToGrid(_getPoint(), MapConfig::TILE_WIDTH);
}

bool WaypointTargetEntity::_isActive() const { return m_entity && m_entity->_getCanBeUsed(); }

void WaypointBasic::serialize(Fields& fields) {
    fields.version(VERSION);
    fields(finishPlace, userVisible);
    fields.required(target);
}

void RouteClass::_setMoveModule(MoveMBasic& unit, MapLogic& map) {
    m_unit = &unit;
    m_map = &map;
}

// A finish whose entity is gone no longer counts, and the unit treats it as an ordinary waypoint.
bool RouteClass::_isFinished() const {
    const WaypointBasic& waypoint = _getCurrentWaypoint();
    return waypoint.finishPlace && waypoint.target->_isActive();
}

void RouteClass::_askWayToWaypointAsynch(GridPoint from) {
    // Set before the request, so that an answer can clear it whenever it comes.
    m_waitsForPath = true;
    m_map->_getPathfinding()._findPathToWaypointAsynch(*this, from);
}

void RouteClass::_pathfindingFound(const std::vector<GridPoint>& path) {
    m_waitsForPath = false;
    m_way.assign(path.begin(), path.end());
    // Skips the cell where the unit stands: a path (2, 3), (2, 4) starts at index 1 for a unit on
    // (2, 3). An empty path leaves the way empty.
    m_next = !m_way.empty() && m_way.front() == m_unit->ownCell() ? 1 : 0;
    m_unit->_collised();
}

void RouteClass::_setWayToWaypoint(std::vector<GridPoint> path, GridPoint ownCell) {
    m_way = std::move(path);
    m_next = !m_way.empty() && m_way.front() == ownCell ? 1 : 0;
}

bool RouteClass::_isTilePointReached(double speed, Point position) const {
    if (isWayEmpty()) return true;
    const Point centre = _getPointFromIntPoint(_gridToScreenCenter(nextCell(), MapConfig::TILE_WIDTH));
    const double distance = _getDistanceByPoint(position, centre);
    // `speed` is in tenths of a pixel, so the second test covers one tick's step. It keeps fast
    // units from jumping past the centre.
    return distance < MapConfig::TILE_REACHED_RADIUS || distance < speed / 10;
}

// Deliberately coarse: with the unit on (2, 2) and (2, 5), (4, 5) remaining, a change at (3, 3)
// counts although the path doesn't cross it.
bool RouteClass::_canChangeMyWay(GridPoint changed, GridPoint ownCell) const {
    GridPoint low = ownCell, high = ownCell;
    for (size_t i = m_next; i < m_way.size(); ++i) {
        low = {std::min(low._x, m_way[i]._x), std::min(low._y, m_way[i]._y)};
        high = {std::max(high._x, m_way[i]._x), std::max(high._y, m_way[i]._y)};
    }
    return changed._x >= low._x && changed._x <= high._x && changed._y >= low._y && changed._y <= high._y;
}

// The way is ready at once, so the waiting flag stays unset and the unit doesn't slow down.
void RouteClassAir::_askWayToWaypointAsynch(GridPoint from) {
    m_way = {from, _getPathfindingPoint()};
    m_next = 0;
}

}  // namespace qor
