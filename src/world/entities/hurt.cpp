/*
 * Turns a shot into lost hit points and removes the entity once none are left. `_hurt()` sends the
 * damage through the weapon's special effects, then the armour's bonuses, then the coefficients
 * stored with the health, and takes what remains. Rewards, counters and the health bar follow from
 * that result. Both public destroy methods go through `destroy()` and differ in what they tell the
 * view.
 */
#include "world/entities/hurt.h"

#include <algorithm>

#include "base/number.h"
#include "world/core/battle_view.h"
#include "world/core/gui_notifier.h"
#include "world/core/logical_world.h"
#include "world/core/owner.h"
#include "world/entities/attack.h"
#include "world/entities/economic.h"
#include "world/entities/entity.h"
#include "world/entities/fire.h"

namespace qor {

void AttackCoeficientPair::serialize(Fields& fields) {
    fields(keyword);
    fields.required(bonuses);
}

void HealthClass::serialize(Fields& fields) {
    fields(m_coefficients, m_max);
    // The current hit points aren't a field of the record, so a loaded entity starts at full
    // health.
    if (fields.reading()) m_actual = m_max;
}

// Capped at what is left: 50 damage on 20 hit points takes and returns 20. A negative amount isn't
// capped and would add hit points.
int HealthClass::_decreaseHealth(int amount) {
    const int taken = std::min(amount, m_actual);
    m_actual -= taken;
    return taken;
}

HurtMBasic::HurtMBasic(std::shared_ptr<ArmorClass> armor, std::shared_ptr<HealthClass> health,
                       std::vector<std::string> needsToBeAimed)
    : m_armor(std::move(armor)), m_health(std::move(health)), m_needsToBeAimed(std::move(needsToBeAimed)) {
    if (!m_armor) throw ArgumentError("armorClass is null");
    if (!m_health) throw ArgumentError("healthClass is null");
}

// An empty list of needed words lets every weapon aim at the entity.
bool HurtMBasic::_canBeAimed(const std::vector<std::string>& attackTypes) const {
    return std::all_of(m_needsToBeAimed.begin(), m_needsToBeAimed.end(), [&](const std::string& word) {
        return std::find(attackTypes.begin(), attackTypes.end(), word) != attackTypes.end();
    });
}

void HurtMBasic::_hurt(const Shot& shot) {
    // Without this, a later shot would find 0 hit points, destroy the entity again and pay its
    // reward twice.
    if (m_destroyed) return;
    AttackFactoryAbstract& weapon = *shot.factory;

    // Each effect gets the damage so far, including what earlier effects added.
    int damage = shot.damage;
    // Iterate by index, because an effect may change the weapon's list.
    for (size_t i = 0; i < weapon._getSpecialEffects().size(); ++i)
        damage += weapon._getSpecialEffects()[i]->_applyEffect(*this, damage, weapon);
    damage = m_armor->_getBonusKeeper()._applyBonusesOnValue(damage);
    damage = afterCoefficients(damage, weapon._getAttackTypes());
    // Armour and coefficients can push the damage to zero or below. Such a hit must not heal.
    const int taken = damage > 0 ? m_health->_decreaseHealth(damage) : 0;
    showHealth();
    if (taken > 0 && m_entity->isTower()) m_entity->_getWorld()._getGuiNotifier()._towerHit(*m_entity);

    EconMBasic& attacker = weapon._getFireModule()._getEntity()._getEconomicModule();
    attacker._acceptHitReward(taken);
    // Checked even if nothing was taken, because `_artificalHealthChange()` can leave an entity at
    // 0 without destroying it.
    if (m_health->_getActualHitPoints() == 0) {
        _destroyUnit();
        m_entity->_getOwner()._getCounter()._countLost(*m_entity);
        attacker._getEntity()._getOwner()._getCounter()._countDestroyed(*m_entity);
        m_entity->_getEconomicModule()._sendDestroyReward(attacker);
    }
}

// If several pairs match, the last one counts. With 200 damage, 25 percent and 10 points, 200 - 50
// - 10 leaves 140.
int HurtMBasic::afterCoefficients(int damage, const std::vector<std::string>& attackTypes) const {
    const AttackCoeficientPair* last = nullptr;
    for (const auto& pair : m_health->_getAttackCoeficients())
        if (std::find(attackTypes.begin(), attackTypes.end(), pair->keyword) != attackTypes.end())
            last = pair.get();
    if (!last) return damage;
    return toInt32(damage - last->bonuses->_getCurrentPerc() / 100.0 * damage) -
           last->bonuses->_getCurrentPoint();
}

void HurtMBasic::_artificalHealthChange(int amount) {
    m_health->_decreaseHealth(amount);
    showHealth();
}

void HurtMBasic::showHealth() {
    const double percent = 100.0 / m_health->_getMaxHitPoints() * m_health->_getActualHitPoints();
    m_entity->_getWorld()._show(&IGEntity::_setHealthBar, *m_entity, toInt32(percent));
}

void HurtMBasic::_destroyUnit() {
    destroy();
    m_entity->_getWorld()._show(&IBattleView::_entityDestroyed, *m_entity);
}

void HurtMBasic::_destroyUnitWithoutAnimation() {
    destroy();
    m_entity->_getWorld()._show(&IBattleView::_removeGEntity, *m_entity);
}

void HurtMBasic::destroy() {
    LogicalWorld& world = m_entity->_getWorld();
    // The destroy actions run while the entity is still in the world.
    world._runActionKeepers(*m_entity, m_entity->_getEntityActionKeepers()._getDestroyActionKeepers());
    world._removeEntity(*m_entity);
    m_destroyed = true;
}

}  // namespace qor
