#pragma once

#include <memory>
#include <vector>

#include "base/amf/fields.h"
#include "base/point.h"
#include "world/map/pathfinding_controler.h"

namespace qor {

class Entity;
class MapLogic;
class MoveMBasic;
class ReferencesDictionary;

// The place or entity to which a waypoint leads.
class IWaypointTarget : public OrderedRecord {
public:
    virtual IntPoint _getPoint() = 0;
    virtual GridPoint _getPathfindingPoint() = 0;
    virtual bool _isActive() const = 0;
    virtual bool _isAchievable() const = 0;  // whether the target can move
};

class WaypointTargetPoint : public IWaypointTarget {
public:
    WaypointTargetPoint() = default;
    WaypointTargetPoint(IntPoint point, GridPoint cell) : m_point(point), m_cell(cell) {}

    void serialize(Fields& fields) override;
    IntPoint _getPoint() override { return m_point; }
    GridPoint _getPathfindingPoint() override { return m_cell; }
    bool _isActive() const override { return true; }
    bool _isAchievable() const override { return false; }

private:
    IntPoint m_point;
    GridPoint m_cell;
};

// A waypoint that follows an entity. When the entity is gone, its last position stays the target.
class WaypointTargetEntity : public IWaypointTarget {
public:
    WaypointTargetEntity() = default;
    explicit WaypointTargetEntity(Entity& entity);

    void serialize(Fields& fields) override;
    // Must be called after deserialization. Returns false if the entity isn't on the map: the waypoint is
    // then unusable.
    bool _decode(const ReferencesDictionary& references);
    IntPoint _getPoint() override;
    GridPoint _getPathfindingPoint() override;
    bool _isActive() const override;
    bool _isAchievable() const override { return true; }

private:
    Entity* m_entity = nullptr;
    int m_txId = -1;
    IntPoint m_lastPoint;
};

struct WaypointBasic : OrderedRecord {
    WaypointBasic() = default;
    explicit WaypointBasic(std::shared_ptr<IWaypointTarget> at, bool finish = false)
        : target(std::move(at)), finishPlace(finish) {}

    void serialize(Fields& fields) override;

    std::shared_ptr<IWaypointTarget> target;
    bool userVisible = true;
    bool finishPlace = false;
};
using Waypoints = std::vector<std::shared_ptr<WaypointBasic>>;

// A unit's waypoints, and its path to the current waypoint.
class RouteClass : public IPathRequester {
public:
    void _setWaypoints(Waypoints waypoints) { m_waypoints = std::move(waypoints); }
    void _setMoveModule(MoveMBasic& unit, MapLogic& map);

    WaypointBasic& _getCurrentWaypoint() const { return *m_waypoints[m_index]; }
    bool isAtLastWaypoint() const { return m_index + 1 == m_waypoints.size(); }
    void nextWaypoint() { ++m_index; }
    bool _isFinished() const;

    // Requests a path to the current waypoint. Ground units get it at the end of the tick, flying units at
    // once.
    virtual void _askWayToWaypointAsynch(GridPoint from);
    virtual bool _isInterestedInPathfinding() const { return true; }
    bool _getWaitsForPathfinding() const { return m_waitsForPath; }
    GridPoint _getPathfindingPoint() override { return _getCurrentWaypoint().target->_getPathfindingPoint(); }
    void _pathfindingFound(const std::vector<GridPoint>& path) override;

    // Leaves out the first cell if the unit already stands there.
    void _setWayToWaypoint(std::vector<GridPoint> path, GridPoint ownCell);
    bool isWayEmpty() const { return m_next == m_way.size(); }
    GridPoint nextCell() const { return m_way[m_next]; }
    void _dropTilePoint() { ++m_next; }
    // Whether a unit at `position` has reached the next cell of its path. True if no cells are left.
    bool _isTilePointReached(double speed, Point position) const;
    // Whether the cell `changed` lies in the bounding box of the remaining path.
    bool _canChangeMyWay(GridPoint changed, GridPoint ownCell) const;

protected:
    std::vector<GridPoint> m_way;
    size_t m_next = 0;

private:
    Waypoints m_waypoints;
    size_t m_index = 0;
    bool m_waitsForPath = false;
    MoveMBasic* m_unit = nullptr;
    MapLogic* m_map = nullptr;
};

// A straight route through the air, without pathfinding.
class RouteClassAir : public RouteClass {
public:
    void _askWayToWaypointAsynch(GridPoint from) override;
    bool _isInterestedInPathfinding() const override { return false; }
};

}  // namespace qor
