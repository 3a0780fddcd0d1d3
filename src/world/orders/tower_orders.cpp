/*
 * Carries out orders for existing towers: upgrading, selling and switching the fire mode. An
 * upgrade waits for its time and then swaps the tower for a new entity that takes over its
 * position, angle, mode and experience. A sale marks the tower as sold first and pays when its
 * duration is over. Since a tower can be lost while an order waits, the actions check its state
 * again when they run.
 */
#include "world/orders/tower_orders.h"

#include <algorithm>

#include "base/config.h"
#include "base/number.h"
#include "world/config/battle_config.h"
#include "world/config/entity_factory.h"
#include "world/core/battle_view.h"
#include "world/core/entity_keeper.h"
#include "world/core/gui_notifier.h"
#include "world/core/logical_world.h"
#include "world/core/player.h"

namespace qor {

ActionUpgrade::ActionUpgrade(int tick, Entity& tower, const Upgrade& upgrade, bool bought,
                             std::string transactionId)
    : IAction(tick),
      m_tower(tower),
      m_upgrade(upgrade),
      m_bought(bought),
      m_transactionId(std::move(transactionId)) {
    // Done when the order is created, before its first run.
    tower._disableUpgrading();
}

bool ActionUpgrade::_execute() {
    // Checked in every run, because the tower may be destroyed or sold during the upgrade. The
    // upgrade then ends without replacing anything.
    if (!m_tower._getCanBeUsed() || m_tower._isSold()) return false;
    // A negative end tick means that the upgrade hasn't begun, so the block below runs only once
    // and the price is taken once.
    if (m_endTick < 0) {
        // The check for a running upgrade comes first, so a duplicate order is cancelled without
        // payment. Automatic upgrades aren't bought and skip pay().
        if (m_tower.isBeingUpgraded() || (m_bought && !pay())) {
            m_tower._getWorld()._getGuiNotifier()._actionCancelled(shared_from_this());
            return false;
        }
        m_tower.setBeingUpgraded();
        // An upgrade that begins at tick 100 with an upgradeTime of 50 replaces the tower at 150.
        // With a time of 0 it does so in this same run.
        m_endTick = m_tick + m_upgrade.upgradeTime;
    }
    if (m_tick >= m_endTick) {
        replace();
        return false;
    }
    ++m_tick;
    return true;
}

bool ActionUpgrade::pay() {
    ResourceLogic& resources = m_tower._getOwner()._getPlayer()._getResourceLogic();
    if (!resources._hasEnoughtGold(m_upgrade.gold)) return false;
    resources._substractGold(m_upgrade.gold);
    return true;
}

void ActionUpgrade::replace() {
    Player& player = m_tower._getOwner()._getPlayer();
    LogicalWorld& world = m_tower._getWorld();

    Entity& newTower = player._getEntityFactoryByFactoryName(m_upgrade.upgradeFactoryId)->_createEntity();
    newTower.setStartPosition(_getPointFromIntPoint(m_tower._getLogicalPositionAsIntPoint()));
    // Read before the old tower is removed, and handed to a weapon of the new one further down.
    const int angle = m_tower.currentCanonAngle();
    // The new tower keeps the old tower's tile and slots.
    world._removeEntity(m_tower, false, false);
    world._placeTower(newTower, false);
    // The old tower is still read here and below, so its object must outlive its removal from the
    // world.
    world._show(&IBattleView::_addSound, "Vylepsenie_veze", m_tower._getLogicalPosition());

    const std::vector<int> modes = newTower._getAllIndexes();
    const int mode = m_tower._getCurrentFireModeIndex();
    // The player's mode is kept if the new tower has it too, otherwise mode 0 is used.
    newTower._setCurrentFireModeIndex(std::find(modes.begin(), modes.end(), mode) != modes.end() ? mode : 0);
    world._runTower(newTower);
    for (const auto& weapon : newTower._getFireModules())
        if (weapon->_getFireModeIndex() == newTower._getCurrentFireModeIndex()) {
            // Set after _runTower, in the same order as in ActionToggleMode, which initialises a
            // weapon before giving it the angle. Only the first weapon of the current mode
            // receives it.
            weapon->takeOverAngle(angle);
            break;
        }

    EconMBasic& experience = newTower._getEconomicModule();
    experience._setLastLevelExperiences(m_upgrade.entityXP);
    experience._setExperiances(m_tower._getEconomicModule()._getExperiences());

    world._show(&IBattleView::_removeGEntity, m_tower);
    world._show(&IBattleView::_addGEntity, newTower);
    world._show(&IGEntity::_setGraphicsShowUpgreat, newTower);
    // The view is given mode numbers that start at 1, while the indexes here start at 0.
    world._show(&IGEntity::_setGraphicsSwithMode, newTower, newTower._getCurrentFireModeIndex() + 1);
    world._show(&IGEntity::_setGraphicsShowPromotion, newTower,
                newTower._getParentFactory()._getProductionInfo().entityLevel);
    world._getGuiNotifier()._actionFinished(shared_from_this());
}

bool ActionAutoLeveling::_execute() {
    for (Owner* owner : m_world._getOwners())
        for (Entity* tower : owner->_getTowers()) {
            // Null for a tower without an automatic upgrade.
            const Upgrade* upgrade = tower->_getParentFactory()._getProductionInfo().autoUpgrade.get();
            // The last argument marks the upgrade as not bought, so it costs the player nothing.
            if (upgrade && upgrade->_isReady(*tower))
                m_world._addAction(std::make_shared<ActionUpgrade>(m_tick, *tower, *upgrade, false));
        }
    // The action never ends; it checks all towers again after this interval.
    m_tick += GameConfig::AUTO_UPGRADE_FREQUENCY;
    return true;
}

ActionSell::ActionSell(int tick, Entity& tower)
    : IAction(tick),
      m_tower(tower),
      m_duration(toInt32(tower._getEconomicModule()._getBuildDuration() *
                         tower._getOwner()._getPlayer()._getRules().saleDuration)),
      m_isFirstSale(tower._orderSale()) {}

bool ActionSell::_execute() {
    // The result of _orderSale() in the constructor decides whether this action does anything, so
    // a repeated order can't pay twice.
    if (!m_isFirstSale) return false;
    LogicalWorld& world = m_tower._getWorld();
    // True in the second run, when the duration is over, or if the tower was already unusable in
    // the first.
    if (m_started || !m_tower._getCanBeUsed()) {
        end();
        return false;
    }
    m_started = true;
    // From here on, ActionUpgrade and ActionToggleMode leave the tower alone.
    m_tower._setSold();
    world._getEntityKeeper()._removeFromAuraModules(m_tower);
    m_tower._disableFire();
    // An immediate sale is completed in this run, without reporting its beginning to the view.
    if (m_duration == 0) {
        end();
        return false;
    }
    world._show(&IBattleView::_saleBegun, m_tower);
    m_tick += m_duration;
    return true;
}

void ActionSell::end() {
    m_tower._getWorld()._show(&IBattleView::_saleEnded, m_tower);
    // A tower destroyed during its sale brings no gold, though the view is still told that the
    // sale ended.
    if (!m_tower._getCanBeUsed()) return;
    m_tower._getWorld()._removeEntity(m_tower);
    // The price is computed at the end of the sale, so damage taken while waiting lowers it.
    m_tower._getOwner()._getPlayer()._getResourceLogic()._addGold(_getPrice(m_tower));
}

double ActionSell::_getPrice(const Entity& tower) {
    const HealthClass& health = tower._getHurtModule()._getHealthClass();
    // With a build cost of 200, a coefficient of 0.5 and 60 of 80 hit points, the price is 200 *
    // 0.5 * 60 / 80 = 75.
    return tower._getEconomicModule()._getBuildGoldCost() *
           tower._getOwner()._getPlayer()._getEconomy().sellCoeficient * health._getActualHitPoints() /
           health._getMaxHitPoints();
}

ActionToggleMode::ActionToggleMode(int tick, Entity& tower, int fireMode, std::string transactionId)
    : ActionAbstractGui(tick, std::move(transactionId), tower._getOwner()),
      m_tower(tower),
      m_fireMode(fireMode) {}

bool ActionToggleMode::_execute() {
    notifier()._actionFirstRound(shared_from_this());
    // If the tower is gone or sold the mode stays as it is, but the GUI is still told that the
    // action finished.
    if (m_tower._getCanBeUsed() && !m_tower._isSold()) toggle();
    notifier()._continualRangeChanged(m_tower);
    notifier()._actionFinished(shared_from_this());
    return false;
}

// Weapons and auras that are active in both modes aren't interrupted.
void ActionToggleMode::toggle() {
    // Read before the loop, which may dismiss the weapon that was aiming, so that the newly active
    // weapon continues from the same direction.
    const int angle = m_tower.currentCanonAngle();
    for (const auto& weapon : m_tower._getFireModules()) {
        if (weapon->_getFireModeIndex() != m_fireMode) {
            weapon->_dismiss();
        } else if (!weapon->_isActive()) {
            weapon->_init();
            weapon->takeOverAngle(angle);
        }
    }
    for (const auto& module : m_tower._getModules()) {
        // Modules that aren't auras give null here and are skipped.
        auto* aura = dynamic_cast<IAuraModule*>(module.get());
        if (!aura || aura->_getFireModeIndex() == GameConfig::USE_AURA_ALL_THE_TIME) continue;
        if (aura->_getFireModeIndex() != m_fireMode)
            aura->_dismiss();
        else if (!aura->isRunning())
            aura->_init();
    }
    world()._show(&IGEntity::_setGraphicsSwithMode, m_tower, m_fireMode + 1);
}

}  // namespace qor
