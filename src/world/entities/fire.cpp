/*
 * Runs a weapon through its cycle of aiming, turning and shooting. Aiming reschedules itself after
 * each run, while a shot is scheduled only after the previous one was fired. If _fire finds no
 * target it can hit, or the cannon isn't in position yet, it sets a waiting flag instead of
 * scheduling itself. _aim or turn() later clears that flag and calls _fire directly. Thus a
 * running weapon either has a scheduled shot or waits for one of these two events.
 */
#include "world/entities/fire.h"

#include <algorithm>

#include "base/angles.h"
#include "base/config.h"
#include "base/maths.h"
#include "world/core/battle_view.h"
#include "world/core/entity_keeper.h"
#include "world/core/logical_world.h"
#include "world/core/owner.h"
#include "world/entities/entity.h"
#include "world/entities/hurt.h"
#include "world/entities/move.h"

namespace qor {
namespace {

constexpr int SWEEP_SPEED = 10;  // degrees per tick

// The world can only schedule weapons 1 to 200 ticks ahead.
int clampInterval(int interval) {
    return std::clamp(interval, 1, GameConfig::AMOUNT_OF_ACTIONSTACKS_IN_WORLD);
}

}  // namespace

// m_speed copies m_defaultSpeed, which works because m_defaultSpeed is declared first. The speed
// must not be 0, because turn() divides by it.
FireMBasic::FireMBasic(FireParts parts)
    : m_parts(std::move(parts)),
      m_defaultSpeed(toInt32(m_parts.rotationSpeed * GameConfig::GAME_SPEED)),
      m_speed(m_defaultSpeed),
      m_nextSweep(GameConfig::TICKS_TO_WAIT_FOR_FREE_ROTATION_MIN) {}

void FireMBasic::_setEntity(Entity& entity) {
    IModule::_setEntity(entity);
    m_parts.attackFactory->_setFireModule(*this);
}

void FireMBasic::_init() {
    m_entity->_getWorld()._getEntityKeeper()._addCannonMoveModule(*this);
    registerAim();
    // A waiting weapon fires as soon as it points at a target. If it were also scheduled, it would fire twice
    // as often.
    if (!m_waitsForTarget && !m_waitsForRotation) registerFire();
    m_entity->_setCurrentFireModeIndex(m_parts.fireMode);
    m_active = true;
}

// Signs off with the ticks stored at registration, so m_aimTick and m_fireTick must match what the
// world was told. The waiting flags are kept, and a later _init reads them.
void FireMBasic::_dismiss() {
    LogicalWorld& world = m_entity->_getWorld();
    m_parts.attackFactory->_deactivate();
    world._unregisterAim(*this, m_aimTick);
    world._unregisterFire(*this, m_fireTick);
    world._getEntityKeeper()._removeFireModule(*this);
    m_active = false;
}

void FireMBasic::registerAim() {
    LogicalWorld& world = m_entity->_getWorld();
    m_aimTick = world._getCurrentTick() + clampInterval(m_parts.aiming->_getAimFrequency());
    world._registerAim(*this, m_aimTick);
}

void FireMBasic::registerFire() {
    LogicalWorld& world = m_entity->_getWorld();
    m_fireTick = world._getCurrentTick() + clampInterval(m_parts.fireRate->_getActualFireRate());
    world._registerFire(*this, m_fireTick);
}

void FireMBasic::_getPossibleTargets(std::vector<Entity*>& targets) const {
    const Owner& owner = m_entity->_getOwner();
    targets.clear();
    for (const Owner* opponent : m_entity->_getWorld()._returnOponents(owner)) {
        const auto add = [&](const std::vector<Entity*>& list) {
            targets.insert(targets.end(), list.begin(), list.end());
        };
        if (m_parts.targets->unitAsTarget) add(opponent->_getUnits());
        if (m_parts.targets->towerAsTarget) add(opponent->_getTowers());
    }
}

// Keeps the enemies that are in range and can be aimed at with this weapon's attack types, then
// leaves the choice to the aiming. canHit asks the fire range area instead, so a selected target
// isn't necessarily one that can be hit yet.
Entity* FireMBasic::selectNextTarget() const {
    thread_local std::vector<Entity*> candidates;  // reused to avoid allocations
    _getPossibleTargets(candidates);
    const Point from = m_entity->_getLogicalPosition();
    std::erase_if(candidates, [&](const Entity* candidate) {
        return !m_parts.range->_isInRange(from, *candidate) ||
               !candidate->_getHurtModule()._canBeAimed(m_parts.attackFactory->_getAttackTypes());
    });
    return m_parts.aiming->_selectTarget(candidates);
}

void FireMBasic::_aim() {
    // The old target is kept only if the weapon finishes its targets first and the target is still
    // usable and in range. Otherwise the choice is made anew at each aiming.
    const bool keeps = m_parts.finishTargetFirst && m_target && m_target->_getCanBeUsed() &&
                       m_parts.range->_isInRange(m_entity->_getLogicalPosition(), *m_target);
    if (!keeps) m_target = selectNextTarget();
    if (m_waitsForTarget && m_target) {
        // Cleared before the call because _fire may set it again. In the reverse order that new
        // wait would be lost, and the weapon would never resume.
        m_waitsForTarget = false;
        _fire();
    }
    registerAim();
}

bool FireMBasic::canHit(const Entity& target) const {
    return m_parts.range->_getFireRangeArea()._isInRange(m_entity->_getLogicalPosition(), target) &&
           target._getHurtModule()._canBeAimed(m_parts.attackFactory->_getAttackTypes());
}

void FireMBasic::_fire() {
    // Entities stay allocated after their destruction, so a target must be checked for being
    // usable, not just for null.
    if (m_target && !m_target->_getCanBeUsed()) m_target = nullptr;
    if (!m_target || !canHit(*m_target)) {
        m_target = nullptr;
        m_waitsForTarget = true;
        m_parts.attackFactory->_targetOutOfRange();
    } else if (m_rotatedWell) {
        m_parts.attackFactory->_runShot();
        // The next shot is counted from this one, so time spent waiting doesn't build up extra
        // shots.
        registerFire();
    } else {
        m_waitsForRotation = true;
    }
}

// With a target, the cannon follows it at default speed. Without one, a unit points where it
// moves, and a tower sweeps now and then.
void FireMBasic::_rotateCanon() {
    m_rotatedWell = false;
    if (m_target) {
        m_idleTicks = 0;
        m_firstSweep = true;
        m_speed = m_defaultSpeed;
        const Point from = m_entity->_getLogicalPosition(), to = m_target->_getLogicalPosition();
        m_targetAngle = toInt32(_getAngle(to.x - from.x, to.y - from.y));
        turn();
        return;
    }
    if (const MoveMBasic* move = m_entity->_getMoveModule()) {
        m_speed = m_defaultSpeed;
        m_targetAngle = move->_getGEntityRotation();
    } else if (++m_idleTicks > m_nextSweep) {
        sweep();
    }
    turn();
    // turn() may have reached an idle angle, which says nothing about the next target. Without
    // this reset, a target found by _aim could be fired at before the cannon has turned to it.
    m_rotatedWell = false;
}

// Moves one step towards the target angle. With a difference of 25 and a speed of 10, two calls
// move by 10 each and the third covers the last 5 and reports success.
void FireMBasic::turn() {
    const int difference = toInt32(_getAnglesDiff(m_angle, m_targetAngle));
    m_ticksToTurn = std::abs(difference) / m_speed;
    if (std::abs(difference) > m_speed) {
        m_angle += difference > 0 ? m_speed : -m_speed;
    } else {
        m_angle = m_targetAngle;
        m_rotatedWell = true;
        if (m_waitsForRotation) {
            m_waitsForRotation = false;
            // During an idle turn there is no target, so this call makes the weapon wait for one.
            _fire();
        }
    }
    // Stepping by 10 down from 5 gives -5, which is stored as 355.
    if (m_angle < 0) m_angle += 360;
}

void FireMBasic::sweep() {
    // Repairs draw from this generator too, so adding, dropping or reordering draws changes later
    // random results elsewhere.
    Random& random = m_entity->_getWorld()._getRandom();
    m_nextSweep = random.between(GameConfig::TICKS_TO_WAIT_FOR_FREE_ROTATION_MIN,
                                 GameConfig::TICKS_TO_WAIT_FOR_FREE_ROTATION_MAX);
    // Holding a target sets the flag again, so the angle is stored and the view informed once per
    // idle period.
    if (m_firstSweep) {
        m_lastAimedAngle = m_angle;
        m_firstSweep = false;
        m_entity->_getWorld()._show(&IBattleView::_turretSweeps, *m_entity);
    }
    m_speed = SWEEP_SPEED;
    int turn = random.between(GameConfig::MIN_FREE_ROTATION, GameConfig::MAX_FREE_ROTATION);
    if (random.next() % 2 == 0) turn = -turn;
    int candidate = m_angle + turn;
    if (std::abs(candidate - m_lastAimedAngle) <= GameConfig::MAX_FREE_ROTATION) candidate = m_angle - turn;
    m_targetAngle = candidate < 0 ? candidate + 360 : candidate;
    // Starting below zero lengthens the pause: if m_nextSweep is 30, the next sweep starts on the
    // 41st idle tick from here.
    m_idleTicks = -10;
}

}  // namespace qor
