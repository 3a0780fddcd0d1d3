#pragma once

#include "world/core/bonus.h"
#include "world/entities/module.h"
#include "world/entities/route.h"

namespace qor {

// 2400 is one pixel per reference tick.
class SpeedClass : public OrderedRecord, public BonusUser {
public:
    explicit SpeedClass(int basic = 0) : m_manager(basic, *this), m_current(basic) {}

    void own(Fields& fields) override;

    int _getBasicSpeed() const { return m_manager._getBasicValue(); }
    void _setBasicSpeed(int speed) { m_manager._setBasicValue(speed); }
    int _getPseudoCurrentSpeed() const { return m_current; }
    double _getRealCurrentSpeed() const;  // ten times the pixels per tick
    BonusManager& _getBonusManager() { return m_manager; }
    void _setCurrentValue(int value) override { m_current = value; }

private:
    int m_version = 0;
    BonusManager m_manager;
    int m_current;
};

// Walks or flies a unit along its route to the finish, or into an enemy tower. Each tick it decides the step
// that the unit's body makes in that tick.
class MoveMBasic : public IModule {
public:
    MoveMBasic(std::shared_ptr<SpeedClass> speed, std::unique_ptr<RouteClass> route, bool kamikaze);

    void _init() override;

    void _prepareStep();
    // The ground has changed there.
    void _pathfindingNodeChanged(GridPoint cell);
    // The direction is computed anew at the next step.
    void _collised() { m_recount = true; }

    SpeedClass& _getSpeedClass() const { return *m_speed; }
    RouteClass& _getRouteClass() const { return *m_route; }
    int _getGEntityRotation() const { return m_heading; }
    GridPoint ownCell() const;

private:
    Point position() const;
    double stepLength() const;
    void aimAt(IntPoint goal);
    void turn();
    void turnOnTheWay();      // not once the next cell is reached
    bool reachTilePoint();    // false: the unit's step stays as it was
    bool goForFinishPlace();  // false when the unit is gone
    bool startsKamikaze() const;
    void prepareKamikazeStep();
    void explode();

    std::shared_ptr<SpeedClass> m_speed;
    std::unique_ptr<RouteClass> m_route;
    bool m_kamikaze;

    Point m_step;
    bool m_directionChanged = false;
    bool m_recount = true;
    int m_sinceRecount = 0;
    double m_targetAngle = 0;  // radians, as of the last recount
    int m_heading = 0;         // degrees
    bool m_attacks = false;    // the last approach of a kamikaze unit
    bool m_finishes = false;
    bool m_stopped = false;  // at the end of a route that leads nowhere
    IntPoint m_finish;
};

}  // namespace qor
