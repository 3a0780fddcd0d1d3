/*
 * Lets a tower help its surroundings: it can heal damaged towers nearby, lend a special effect to
 * their weapons, or pass on the bonus of its tile. The two aura modules collect the owner's towers
 * in range in _init and register with the entity keeper; _placeAura and _removeAura then adjust
 * their lists, and _dismiss empties them. Healing is driven by an action in the world's schedule
 * that calls back into its module until it is detached. Tile bonuses enter through _placeBonus,
 * which feeds either the player's income or the range keepers of the tower's weapons.
 */
#include "world/entities/auras.h"

#include <algorithm>

#include "base/config.h"
#include "base/maths.h"
#include "base/number.h"
#include "world/config/battle_config.h"
#include "world/core/battle_view.h"
#include "world/core/entity_keeper.h"
#include "world/core/logical_world.h"
#include "world/core/owner.h"
#include "world/core/player.h"
#include "world/entities/entity.h"
#include "world/entities/fire.h"
#include "world/entities/hurt.h"
#include "world/map/grid_tile.h"

namespace qor {
namespace {

// Removes at most one occurrence and does nothing if there is none. This matters for m_affected,
// where a weapon can be listed several times.
template <class T>
void eraseFirst(std::vector<T*>& list, const T* gone) {
    const auto found = std::find(list.begin(), list.end(), gone);
    if (found != list.end()) list.erase(found);
}

// Leaves out towers that are being sold.
std::vector<Entity*> ownTowersInRange(const Entity& entity, const RangeBasic& range) {
    // This is a copy, so the filtering below leaves the owner's own list untouched.
    std::vector<Entity*> towers = entity._getOwner()._getTowers();
    std::erase_if(towers, [&](Entity* tower) {
        return tower->_isSold() || !range._isInRange(entity._getLogicalPosition(), *tower);
    });
    return towers;
}

}  // namespace

// Triggers one repair per run and repeats by moving its own tick forward. It holds a plain pointer
// to the module, so the module must call _disable before it goes away.
class ActionInitRepair : public IAction {
public:
    ActionInitRepair(int tick, int period, RepairModule& module)
        : IAction(tick), m_period(period), m_module(&module) {}

    bool _execute() override {
        // After _disable the pointer is null, and returning false ends the repetition without
        // another repair.
        if (!m_module) return false;
        m_module->_repair();
        m_tick += m_period;
        return true;
    }
    void _disable() { m_module = nullptr; }

private:
    int m_period;
    RepairModule* m_module;
};

bool IAuraModule::_shouldPlaceAura(const Entity& tower) const {
    return &tower != m_entity && _getRange()._isInRange(m_entity->_getLogicalPosition(), tower);
}

RepairModule::RepairModule(int minHeal, int maxHeal, std::shared_ptr<RangeBasic> range, int fireMode,
                           std::shared_ptr<BasicAim> aiming, int frequency)
    : IAuraModule(fireMode),
      m_minHeal(minHeal),
      m_maxHeal(maxHeal),
      m_range(std::move(range)),
      m_aiming(std::move(aiming)),
      m_frequency(frequency) {}

void RepairModule::_init() {
    LogicalWorld& world = m_entity->_getWorld();
    m_towers = ownTowersInRange(*m_entity, *m_range);
    world._getEntityKeeper()._addAuraModule(*this);
    // A period of 0 would leave the action on the same tick, so at least one tick lies between two
    // repairs.
    const int period = std::max(1, GameConfig::battleTicks(m_frequency));
    m_action = std::make_shared<ActionInitRepair>(world._getCurrentTick(), period, *this);
    world._addAction(m_action);
    m_running = true;
}

void RepairModule::_dismiss() {
    m_towers.clear();
    m_entity->_getWorld()._getEntityKeeper()._removeAuraModule(*this);
    // The world may still hold this shared action, so it is detached from the module rather than
    // just dropped.
    if (m_action) m_action->_disable();
    m_running = false;
}

void RepairModule::_removeAura(Entity& tower) { eraseFirst(m_towers, &tower); }

// Gathers the usable towers below full health, lets the aiming pick one of them, and adds a random
// amount of hit points to it.
void RepairModule::_repair() {
    thread_local std::vector<Entity*> damaged;
    damaged.clear();
    for (Entity* tower : m_towers) {
        const HealthClass& health = tower->_getHurtModule()._getHealthClass();
        if (tower->_getCanBeUsed() && health._getActualHitPoints() < health._getMaxHitPoints())
            damaged.push_back(tower);
    }
    Entity* target = m_aiming->_selectTarget(damaged);
    // Without a target the round passes with no healing, sound or change of graphics.
    if (!target) return;

    LogicalWorld& world = m_entity->_getWorld();
    HealthClass& health = target->_getHurtModule()._getHealthClass();
    const int healed = health._getActualHitPoints() + world._getRandom().between(m_minHeal, m_maxHeal);
    // The cap keeps hit points within the maximum: 80 of 100 plus a roll of 30 gives 110, which is
    // stored as 100.
    health._setActualHitPoints(std::min(healed, health._getMaxHitPoints()));

    world._show(&IBattleView::_addSound, "Heal", m_entity->_getLogicalPosition());
    world._show(&IGEntity::_setGraphicsHealing, *target);
    // The cast avoids an integer division, which would give 0 for a tower below its maximum. With
    // 45 of 60 hit points the part is 0.75 and the bar shows 75.
    const double part = health._getActualHitPoints() / static_cast<double>(health._getMaxHitPoints());
    world._show(&IGEntity::_setHealthBar, *target, toInt32(part * 100));
}

void SpecialEffectPlacerModule::_init() {
    for (Entity* tower : ownTowersInRange(*m_entity, *m_range)) _placeAura(*tower);
    m_entity->_getWorld()._getEntityKeeper()._addAuraModule(*this);
    m_running = true;
}

void SpecialEffectPlacerModule::_dismiss() {
    // Makes one removal call per entry, which matches the one _addSpecialEffect call made when the
    // entry was recorded.
    for (AttackFactoryAbstract* weapon : m_affected) weapon->_removeSpecialEffect(*m_effect);
    m_affected.clear();
    m_entity->_getWorld()._getEntityKeeper()._removeAuraModule(*this);
    m_running = false;
}

void SpecialEffectPlacerModule::_placeAura(Entity& tower) {
    for (const auto& weapon : tower._getFireModules()) {
        weapon->_getAttackFactory()._addSpecialEffect(m_effect);
        // Recorded so that _dismiss can find the weapon again without searching the towers in
        // range.
        m_affected.push_back(&weapon->_getAttackFactory());
    }
}

// Doesn't remove the effect from the tower's weapons, because the tower is leaving the battle.
void SpecialEffectPlacerModule::_removeAura(Entity& tower) {
    for (const auto& weapon : tower._getFireModules()) eraseFirst(m_affected, &weapon->_getAttackFactory());
}

// Scales the tile's amount by the configured coefficient and keeps its percentual flag: an amount
// of 10 with a coefficient of 3 becomes a bonus of 30.
EconomicBonusKeeperModule::EconomicBonusKeeperModule(const Bonus& ofTile, const EconomicConfig& rules)
    : m_bonus(
          std::make_shared<Bonus>(ofTile.amount * rules.econBonusCoef, ofTile.percentual, PLAYER_INCOME)) {}

void EconomicBonusKeeperModule::_init() {
    m_entity->_getOwner()._getPlayer()._getResources()._getBonusManager()._addBonus(m_bonus);
}

void EconomicBonusKeeperModule::_dismiss() {
    m_entity->_getOwner()._getPlayer()._getResources()._getBonusManager()._removeBonus(*m_bonus);
}

// Income bonuses become a module of the tower, while range bonuses go straight to its weapons, so
// the weapons must already exist at this point.
void _placeBonus(const BonusPlacerPair& given, Entity& tower) {
    if (given.placement == PLAYER_INCOME) {
        // _addModule also initialises the module, so the income rises at once, and the module's
        // _dismiss can take the bonus back.
        tower._addModule(std::make_unique<EconomicBonusKeeperModule>(
            *given.bonus, tower._getOwner()._getPlayer()._getEconomy()));
        return;
    }
    // Yields null for a placement that is neither of the two range names, and the loop below then
    // adds nothing.
    const auto keeperOf = [&](const RangeAreaCircle& area) {
        return given.placement == "max_range"   ? &area._getMaxRangeKeeper()
               : given.placement == "min_range" ? &area._getMinRangeKeeper()
                                                : nullptr;
    };
    // The aiming and the firing area both receive the bonus, so the distance at which a weapon
    // picks targets and the distance at which it can hit them change together.
    for (const auto& weapon : tower._getFireModules())
        for (const RangeAreaCircle* area :
             {&weapon->_getRange()._getAimRangeArea(), &weapon->_getRange()._getFireRangeArea()})
            if (RangeKeeper* keeper = keeperOf(*area)) keeper->_getBonusManager()._addBonus(given.bonus);
}

}  // namespace qor
