/*
 * Carries out the delayed effects of shots when their tick comes: single hits, explosions,
 * repeating beams and the end of a slowdown. Each action ends in calls on the hurt or movement
 * module of the entities it affects. Returning false finishes an action, while a beam that goes on
 * moves its tick forward and returns true. The beam's _execute fixes the sequence and leaves hit()
 * and end() to be extended by the slowing variant.
 */
#include "world/entities/fire_actions.h"

#include <algorithm>

#include "base/geometry.h"
#include "world/core/battle_view.h"
#include "world/core/logical_world.h"
#include "world/core/owner.h"
#include "world/entities/entity.h"
#include "world/entities/fire.h"
#include "world/entities/hurt.h"
#include "world/entities/move.h"

namespace qor {

bool ActionBasicFire::_execute() {
    m_target._hurt(m_shot);
    return false;
}

// The place is copied here, at firing time, so a target that moves on can escape the explosion.
ActionSplashFire::ActionSplashFire(int tick, Shot shot, HurtMBasic& target, int range)
    : ActionBasicFire(tick, shot, target, AIM_ROCKET_TRANS),
      m_place(target._getEntity()._getLogicalPositionAsIntPoint()),
      m_range(range) {}

bool ActionSplashFire::_execute() {
    thread_local std::vector<Entity*> victims;  // reused to avoid allocations; explosions are never nested
    _getCreator()._getPossibleTargets(victims);
    for (Entity* victim : victims) {
        const int distance = _getLenght(victim->_getLogicalPositionAsIntPoint(), m_place);
        // Also guards the division below: with a range of 0 nothing gets past this check.
        if (distance >= m_range) continue;
        // Damage falls off linearly and is rounded up. With damage 10, range 100 and distance 25,
        // the factor is 0.75 and the victim takes 8 instead of 7.5.
        const double factor = 1 - distance / static_cast<double>(m_range);
        victim->_getHurtModule()._hurt({toInt32(std::ceil(m_shot.damage * factor)), m_shot.factory});
    }
    return false;
}

bool ActionSplashExplosion::_execute() {
    const int range = m_weapon.splashRange;
    const Owner& owner = m_weapon._getFireModule()._getEntity()._getOwner();
    thread_local std::vector<Entity*> towers;
    towers.clear();
    for (const Owner* opponent : owner._getLogicalWorld()._returnOponents(owner))
        towers.insert(towers.end(), opponent->_getTowers().begin(), opponent->_getTowers().end());
    for (Entity* tower : towers) {
        const double distance = _countDistance(m_place, tower->_getLogicalPositionAsIntPoint());
        if (distance >= range) continue;
        const int spread = m_weapon._getMaxDamage() - m_weapon._getMinDamage();
        // Scales only the part above the minimum, so towers in range take at least the minimum.
        // With damage 20 to 50 and range 100, a distance of 50 gives 15 + 20 = 35.
        const int damage = toInt32(std::ceil(spread * (1 - distance / range))) + m_weapon._getMinDamage();
        tower->_getHurtModule()._hurt({damage, &m_weapon});
    }
    return false;
}

// Hits before it checks whether to go on, so a beam told to stop still lands one last hit at its
// scheduled tick.
bool ActionContinualLaserFire::_execute() {
    m_drawnAs = NO_TRANS;  // the view already shows the beam and must not add it again
    hit();
    if (!m_repeat || !m_target._getEntity()._getCanBeUsed()) {
        end();
        return false;
    }
    m_tick += m_shot.factory->_getShotDuration();
    m_target._getEntity()._getWorld()._show(&IBattleView::_setRepeat, *this, true);
    return true;
}

// The qualified call reaches the plain hit. An unqualified _execute would run the beam's own
// version, which calls hit() again without end.
void ActionContinualLaserFire::hit() { ActionBasicFire::_execute(); }

void ActionContinualLaserFire::end() {
    m_target._getEntity()._getWorld()._show(&IBattleView::_setRepeat, *this, false);
}

void ActionContinualSlow::hit() {
    ActionContinualLaserFire::hit();
    MoveMBasic* move = m_target._getEntity()._getMoveModule();
    // Towers can't be slowed, and a beam slows its target once, however often it hits.
    if (!move || m_applied) return;
    SpeedClass& speed = move->_getSpeedClass();
    // The amount is stored so that end() can give back exactly this value even if the speed has
    // changed since. A speed of 40 and a slow amount of 25 give 10.
    m_decrease = toInt32(speed._getPseudoCurrentSpeed() * (m_slowAmount / 100.0));
    speed._setBasicSpeed(speed._getBasicSpeed() - m_decrease);
    m_applied = true;
    move->_collised();
}

void ActionContinualSlow::end() {
    ActionContinualLaserFire::end();
    // Without an applied slowdown there may be no movement module to dereference.
    if (!m_applied) return;
    SpeedClass& speed = m_target._getEntity()._getMoveModule()->_getSpeedClass();
    speed._setBasicSpeed(speed._getBasicSpeed() + m_decrease);
}

bool ActionRemoveSlowBonus::_execute() {
    BonusManager& speed = m_unit._getSpeedClass()._getBonusManager();
    speed._removeBonus(*m_bonus);
    m_unit._collised();
    const auto slows = [](const auto& bonus) { return bonus->typeIdentifier == SLOW_BONUS; };
    const BonusList &percent = speed._getPercBonuses(), &points = speed._getPointBonuses();
    // Several slowdowns can overlap, so the frozen look goes away only when neither list holds
    // another one.
    if (std::none_of(percent.begin(), percent.end(), slows) &&
        std::none_of(points.begin(), points.end(), slows)) {
        Entity& unit = m_unit._getEntity();
        unit._getWorld()._show(&IGEntity::_setGraphicsFreeze, unit, false);
    }
    return false;
}

}  // namespace qor
