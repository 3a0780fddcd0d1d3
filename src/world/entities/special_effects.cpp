/*
 * Implements special effects that `_hurt()` applies to a target before its armour counts. The
 * return value is extra damage to add, not the new total. A critical hit returns such damage,
 * while a slow returns 0 and works on the target's speed instead.
 */
#include "world/entities/special_effects.h"

#include "base/config.h"
#include "base/maths.h"
#include "base/number.h"
#include "world/core/battle_view.h"
#include "world/core/logical_world.h"
#include "world/entities/attack.h"
#include "world/entities/entity.h"
#include "world/entities/fire.h"
#include "world/entities/fire_actions.h"
#include "world/entities/hurt.h"
#include "world/entities/move.h"

namespace qor {

int SpecEfCritical::_applyEffect(HurtMBasic& target, int damage, AttackFactoryAbstract& weapon) const {
    LogicalWorld& world = target._getEntity()._getWorld();
    // The roll must be below `probability`, so 0 never gives a critical hit.
    if (world._getRandom().between(0, 100) >= probability) return 0;

    Entity& attacker = weapon._getFireModule()._getEntity();
    // The attacker may be gone when its shot lands. The extra damage still counts, only the
    // display is left out.
    if (attacker._getCanBeUsed()) {
        world._show(&IGEntity::_setGraphicsShowCriticalShot, attacker);
        world._show(&IBattleView::_addSound, "Critikal", attacker._getLogicalPosition());
    }
    // With 40 damage, 50 percent and 5 points this adds 25, for 65 in total.
    return toInt32(damage * (percent / 100.0)) + points;
}

void SpecEfSlowPerc::serialize(Fields& fields) {
    fields(power, duration);
    if (fields.reading() && duration < 0) throw DataError("a slow that is over before it begins");
}

int SpecEfSlowPerc::_applyEffect(HurtMBasic& target, int, AttackFactoryAbstract&) const {
    Entity& unit = target._getEntity();
    MoveMBasic* move = unit._getMoveModule();
    // Entities that can't move are not slowed.
    if (!move) return 0;

    const auto slow = std::make_shared<Bonus>(-power, true, SLOW_BONUS);
    BonusManager& speed = move->_getSpeedClass()._getBonusManager();
    speed._getPercBonuses().clear();  // permanently removes earlier percentage bonuses to the unit's speed
    speed._addBonus(slow);
    // The present step was calculated with the old speed, so the unit must work it out again.
    move->_collised();

    LogicalWorld& world = unit._getWorld();
    world._show(&IGEntity::_setGraphicsFreeze, unit, true);
    // An absolute tick, not a length of time.
    const int end = toInt32(world._getCurrentTick() + duration * GameConfig::GAME_SPEED_DIVIDER);
    world._addAction(std::make_shared<ActionRemoveSlowBonus>(end, slow, *move));
    return 0;
}

}  // namespace qor
