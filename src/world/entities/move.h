#pragma once

#include "world/core/bonus.h"
#include "world/entities/module.h"
#include "world/entities/route.h"

namespace qor {

// A unit's speed: 2400 means one pixel per reference tick (1/30 s).
class SpeedClass : public OrderedRecord, public BonusUser {
public:
    explicit SpeedClass(int basic = 0) : m_manager(basic, *this), m_current(basic) {}

    void serialize(Fields& fields) override;

    int _getBasicSpeed() const { return m_manager._getBasicValue(); }
    void _setBasicSpeed(int speed) { m_manager._setBasicValue(speed); }
    int _getPseudoCurrentSpeed() const { return m_current; }
    double _getRealCurrentSpeed() const;  // tenths of a pixel per tick
    BonusManager& _getBonusManager() { return m_manager; }
    void _setCurrentValue(int value) override { m_current = value; }

private:
    int m_version = 0;
    BonusManager m_manager;
    int m_current;
};

// Moves a unit along its route to the finish, or a kamikaze unit into an enemy tower.
class MoveMBasic : public IModule {
public:
    MoveMBasic(std::shared_ptr<SpeedClass> speed, std::unique_ptr<RouteClass> route, bool kamikaze);

    void _init() override;

    void _prepareStep();
    void _pathfindingNodeChanged(GridPoint cell);
    // Makes the unit recalculate its direction.
    void _collised() { m_mustRecalculate = true; }

    SpeedClass& _getSpeedClass() const { return *m_speed; }
    RouteClass& _getRouteClass() const { return *m_route; }
    int _getGEntityRotation() const { return m_heading; }
    GridPoint ownCell() const;

private:
    Point position() const;
    double stepLength() const;
    void setStepTowards(IntPoint goal);
    void turn();
    void turnUnlessCellReached();
    bool advanceRoute();    // returns false if _prepareStep() has nothing left to do in this tick
    bool approachFinish();  // returns false if the unit has arrived
    bool startsKamikaze() const;
    void prepareKamikazeStep();
    void explode();

    std::shared_ptr<SpeedClass> m_speed;
    std::unique_ptr<RouteClass> m_route;
    bool m_kamikaze;

    Point m_step;
    bool m_directionChanged = false;
    bool m_mustRecalculate = true;
    int m_ticksSinceRecalculation = 0;
    double m_targetAngle = 0;        // radians
    int m_heading = 0;               // degrees
    bool m_approachesTower = false;  // kamikaze units only
    bool m_approachesFinish = false;
    bool m_stopped = false;  // at the end of a route that doesn't lead to the finish
    IntPoint m_finish;
};

}  // namespace qor
