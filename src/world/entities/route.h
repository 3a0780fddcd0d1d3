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

// What a waypoint points at.
class IWaypointTarget : public OrderedRecord {
public:
    virtual IntPoint _getPoint() = 0;
    virtual GridPoint _getPathfindingPoint() = 0;
    virtual bool _isActive() const = 0;
    virtual bool _isAchievable() const = 0;  // it can be missed, and is then sought again
};

class WaypointTargetPoint : public IWaypointTarget {
public:
    WaypointTargetPoint() = default;
    WaypointTargetPoint(IntPoint point, GridPoint cell) : m_point(point), m_cell(cell) {}

    void own(Fields& fields) override;
    IntPoint _getPoint() override { return m_point; }
    GridPoint _getPathfindingPoint() override { return m_cell; }
    bool _isActive() const override { return true; }
    bool _isAchievable() const override { return false; }

private:
    IntPoint m_point;
    GridPoint m_cell;
};

// An entity, followed to wherever it goes; when it is gone, the place where it was last.
class WaypointTargetEntity : public IWaypointTarget {
public:
    WaypointTargetEntity() = default;
    explicit WaypointTargetEntity(Entity& entity);

    void own(Fields& fields) override;
    // Finds the entity that the stream named by its number. Without one that stands on the map the waypoint
    // is no use.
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

    void own(Fields& fields) override;

    std::shared_ptr<IWaypointTarget> target;
    bool userVisible = true;
    bool finishPlace = false;
};
using Waypoints = std::vector<std::shared_ptr<WaypointBasic>>;

// The way of one unit: its waypoints, and the cells that are left to the current one.
class RouteClass : public IWaySeeker {
public:
    void _setWaypoints(Waypoints waypoints) { m_waypoints = std::move(waypoints); }
    void _setMoveModule(MoveMBasic& unit, MapLogic& map);

    WaypointBasic& _getCurrentWaypoint() const { return *m_waypoints[m_index]; }
    bool isAtLastWaypoint() const { return m_index + 1 == m_waypoints.size(); }
    void nextWaypoint() { ++m_index; }
    bool _isFinished() const;

    // The way to the current waypoint. It comes at the end of this tick, or at once through the air.
    virtual void _askWayToWaypointAsynch(GridPoint from);
    virtual bool _isInterestedInPathfinding() const { return true; }
    bool _getWaitsForPathfinding() const { return m_waits; }
    GridPoint _getPathfindingPoint() override { return _getCurrentWaypoint().target->_getPathfindingPoint(); }
    void _pathfindingFound(const std::vector<GridPoint>& way) override;

    // Without the first cell where the unit stands on it.
    void _setWayToWaypoint(std::vector<GridPoint> way, GridPoint ownCell);
    bool isWayEmpty() const { return m_next == m_way.size(); }
    GridPoint nextCell() const { return m_way[m_next]; }
    void _dropTilePoint() { ++m_next; }
    // Within the reach of one step, or near enough.
    bool _isTilePointReached(double speed, Point position) const;
    // Does the cell lie in the box around the rest of the way?
    bool _canChangeMyWay(GridPoint changed, GridPoint ownCell) const;

protected:
    std::vector<GridPoint> m_way;
    size_t m_next = 0;

private:
    Waypoints m_waypoints;
    size_t m_index = 0;
    bool m_waits = false;
    MoveMBasic* m_unit = nullptr;
    MapLogic* m_map = nullptr;
};

// Flies from cell to cell and asks nobody.
class RouteClassAir : public RouteClass {
public:
    void _askWayToWaypointAsynch(GridPoint from) override;
    bool _isInterestedInPathfinding() const override { return false; }
};

}  // namespace qor
