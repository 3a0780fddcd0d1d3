/*
 * Steers a unit by writing a step for each tick into its body. `_prepareStep()` handles one of
 * four situations: the straight way to the finish, waiting for a path, the attack on a tower, or
 * following the cells of the route. `advanceRoute()` runs when a cell is reached and switches
 * between them. `_init()` has to come first, because it gives the route its unit and map.
 */
#include "world/entities/move.h"

#include <algorithm>

#include "base/angles.h"
#include "base/config.h"
#include "base/geometry.h"
#include "base/maths.h"
#include "world/core/logical_world.h"
#include "world/core/owner.h"
#include "world/entities/entity.h"
#include "world/entities/fire.h"
#include "world/entities/hurt.h"
#include "world/map/map_logic.h"

namespace qor {
namespace {

constexpr int MAX_TURN = 18;                  // degrees per tick
constexpr int RECALCULATION_INTERVAL = 48;    // ticks after which a unit corrects its direction
constexpr double WAITING_SPEED_FACTOR = 0.3;  // while the unit waits for its path
constexpr int KAMIKAZE_FIRE_MODE = -1;
// A kamikaze unit explodes when it is closer than this to the point of its waypoint.
constexpr double KAMIKAZE_REACH = MapConfig::TILE_HEIGHT * 0.65;

}  // namespace

// The basic speed is kept in the manager, so it passes through a local variable and is set again
// once the manager has been read.
void SpeedClass::serialize(Fields& fields) {
    int basic = _getBasicSpeed();
    fields(m_version, basic, m_manager);
    if (fields.reading()) _setBasicSpeed(basic);
}

// With a `GAME_SPEED` of 1, a speed of 2400 gives 10, which `stepLength()` turns into 1 pixel.
double SpeedClass::_getRealCurrentSpeed() const { return m_current / 100.0 / 2.4 * GameConfig::GAME_SPEED; }

MoveMBasic::MoveMBasic(std::shared_ptr<SpeedClass> speed, std::unique_ptr<RouteClass> route, bool kamikaze)
    : m_speed(std::move(speed)), m_route(std::move(route)), m_kamikaze(kamikaze) {}

void MoveMBasic::_init() {
    m_route->_setMoveModule(*this, m_entity->_getWorld()._getMapLogic());
    // The first way is just the waypoint's own cell, without pathfinding. If the unit already
    // stands there, the way is empty and `_prepareStep()` advances the route at once.
    m_route->_setWayToWaypoint({m_route->_getPathfindingPoint()}, ownCell());
    m_mustRecalculate = true;
    _prepareStep();
}

Point MoveMBasic::position() const { return m_entity->_getLogicalPosition(); }

GridPoint MoveMBasic::ownCell() const {
    return _screenToGrid(m_entity->_getLogicalPositionAsIntPoint(), MapConfig::TILE_WIDTH);
}

double MoveMBasic::stepLength() const { return m_speed->_getRealCurrentSpeed() / 10; }

void MoveMBasic::_prepareStep() {
    if (m_stopped) return;
    ++m_ticksSinceRecalculation;
    if (m_approachesFinish) {
        // On false the unit has been destroyed, so its body must not get another step.
        if (!approachFinish()) return;
    } else if (m_route->_getWaitsForPathfinding()) {
        // The unit drifts on in its old direction: a step of (2, 0) becomes (0.6, 0). `m_step`
        // itself stays unscaled, so the factor doesn't build up over several ticks.
        m_entity->_getBody().step = {m_step.x * WAITING_SPEED_FACTOR, m_step.y * WAITING_SPEED_FACTOR};
        turnUnlessCellReached();
        return;
    } else if (m_approachesTower) {
        prepareKamikazeStep();
        return;
    } else {
        if (m_route->_isTilePointReached(m_speed->_getRealCurrentSpeed(), position()) && !advanceRoute())
            return;
        if (m_mustRecalculate || m_ticksSinceRecalculation > RECALCULATION_INTERVAL) {
            m_mustRecalculate = false;
            m_ticksSinceRecalculation = 0;
            // The way is empty here if a path has just been requested. `_pathfindingFound()` sets
            // `m_mustRecalculate` again when the path arrives.
            if (!m_route->isWayEmpty())
                setStepTowards(_gridToScreenCenter(m_route->nextCell(), MapConfig::TILE_WIDTH));
        }
        turnUnlessCellReached();
    }
    if (m_directionChanged) {
        m_directionChanged = false;
        m_entity->_getBody().step = m_step;
    }
}

// Drops the reached cell. If that was the last one, it tries in this order: a new path to a target
// that moved, the finish, a kamikaze attack, stopping at the last waypoint, and the next waypoint.
bool MoveMBasic::advanceRoute() {
    m_mustRecalculate = true;
    IWaypointTarget& target = *m_route->_getCurrentWaypoint().target;
    bool onTarget = false;
    if (!m_route->isWayEmpty()) {
        // Must be compared before the cell is dropped, since `nextCell()` is then a different cell
        // or none.
        onTarget = m_route->nextCell() == target._getPathfindingPoint();
        m_route->_dropTilePoint();
    }
    if (!m_route->isWayEmpty()) return true;
    if (!onTarget && target._isAchievable()) {  // the target has moved away
        m_route->_askWayToWaypointAsynch(ownCell());
        return true;
    }
    if (m_route->_isFinished()) {
        m_approachesFinish = true;
        // Stored once, so the unit heads for this point even if the target moves later.
        m_finish = target._getPoint();
        return approachFinish();
    }
    if (m_kamikaze && startsKamikaze()) {
        m_approachesTower = true;
        m_step = {};
        // The body keeps its last step for this tick. `prepareKamikazeStep()` takes over in the
        // next one.
        return false;
    }
    if (m_route->isAtLastWaypoint()) {
        // Final: nothing in this class clears the flag, and `_pathfindingNodeChanged()` ignores a
        // stopped unit too.
        m_stopped = true;
        m_entity->_getBody().step = {};
        return false;
    }
    m_route->nextWaypoint();
    m_route->_askWayToWaypointAsynch(ownCell());
    return true;
}

// Scales the offset to the length of one step: for an offset of (30, 40) and a step length of 2,
// the distance is 50 and the step (1.2, 1.6).
void MoveMBasic::setStepTowards(IntPoint goal) {
    const double dx = goal._x - position().x, dy = goal._y - position().y;
    m_targetAngle = arcTangent2(dx, dy);
    const double distance = std::sqrt(dx * dx + dy * dy);
    // Avoids a division by zero. `m_directionChanged` isn't set here, so this step alone doesn't
    // make `_prepareStep()` update the body.
    if (distance == 0) {
        m_step = {0.1, 0.1};
        return;
    }
    m_directionChanged = true;
    m_step = {dx * stepLength() / distance, dy * stepLength() / distance};
}

void MoveMBasic::turnUnlessCellReached() {
    if (!m_route->_isTilePointReached(m_speed->_getRealCurrentSpeed(), position())) turn();
}

// Limits only the heading, not the movement, which follows `m_step` at once. For a difference of
// 90 degrees the part is 18 / 90 = 0.2, and for 18 degrees or less it is 1.
void MoveMBasic::turn() {
    const double from = _anglePosition(m_heading);
    const double difference = _getAnglesDiff(from, _anglePosition(_radiansToDegree180(m_targetAngle)));
    const double part = difference == 0 ? 1 : std::min(1.0, std::fabs(MAX_TURN / difference));
    m_heading = toInt32(_getRotationAngle(from, difference, part));
}

bool MoveMBasic::approachFinish() {
    if (_getDistanceByPoint(position(), _getPointFromIntPoint(m_finish)) < stepLength()) {
        LogicalWorld& world = m_entity->_getWorld();
        // Destroyed directly and not through `_hurt()`, so the counters and the destroy reward
        // there are not touched.
        m_entity->_getHurtModule()._destroyUnit();
        world._entityFinished(*m_entity);
        return false;
    }
    setStepTowards(m_finish);
    turn();
    return true;
}

// Whether the unit is next to a building on its current waypoint. Incomplete enemy towers don't count.
bool MoveMBasic::startsKamikaze() const {
    const GridPoint goal = m_route->_getPathfindingPoint();
    LogicalWorld& world = m_entity->_getWorld();
    const GridTileDefinition& tile = world._getMapLogic()._getMapObjectByPosition(goal);
    // Flying units don't depend on whether the tile is walkable.
    const bool reachable = tile._getDefaultWalkable() || !m_route->_isInterestedInPathfinding();
    if (!reachable || !tile._isUsedByBuilding()) return false;
    for (const Owner* opponent : world._returnOponents(m_entity->_getOwner()))
        for (const Entity* tower : opponent->_getBuildingTowers())
            if (tower->_getGridTile() == &tile) return false;
    const GridPoint own = ownCell();
    // Diagonal neighbours count: from (4, 6) the goal (5, 5) is close enough, from (3, 5) it
    // isn't.
    return std::abs(goal._x - own._x) <= 1 && std::abs(goal._y - own._y) <= 1;
}

void MoveMBasic::prepareKamikazeStep() {
    const IntPoint goal = m_route->_getCurrentWaypoint().target->_getPoint();
    if (_getDistanceByPoint(position(), _getPointFromIntPoint(goal)) < KAMIKAZE_REACH) {
        MapLogic& map = m_entity->_getWorld()._getMapLogic();
        // Checked again, because the building may have disappeared since the approach began.
        if (map._getMapObjectByPosition(m_route->_getPathfindingPoint())._isUsedByBuilding()) {
            explode();
            return;
        }
        // With no cells left in the way, the next tick enters `advanceRoute()` again, which picks
        // another goal or stops the unit.
        m_approachesTower = false;  // the tower is gone
    } else {
        setStepTowards(goal);
    }
    m_mustRecalculate = true;
    turnUnlessCellReached();
    m_entity->_getBody().step = m_step;
}

// The shots must come first, because destroying the unit takes it out of the world.
void MoveMBasic::explode() {
    for (const auto& weapon : m_entity->_getFireModules())
        if (weapon->_getFireModeIndex() == KAMIKAZE_FIRE_MODE &&
            dynamic_cast<AttackFactoryKamikaze*>(&weapon->_getAttackFactory()))
            weapon->_getAttackFactory()._runShot();
    m_entity->_getHurtModule()._destroyUnitWithoutAnimation();
}

void MoveMBasic::_pathfindingNodeChanged(GridPoint cell) {
    if (m_stopped || !m_route->_isInterestedInPathfinding()) return;
    // The new path starts at the unit's present cell, and the unit slows down until it arrives.
    if (m_route->_canChangeMyWay(cell, ownCell())) m_route->_askWayToWaypointAsynch(ownCell());
}

}  // namespace qor
