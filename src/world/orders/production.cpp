/*
 * Produces towers and units through an action that the world runs repeatedly, taking the price in
 * small payments. The first run calls the subclass's begins() and tries to take a slot; later runs
 * wait for a slot, pay, and finally call finished(). Each run moves m_tick to the next time and
 * returns true to be run again. Pausing, resuming and cancelling come from outside between runs,
 * mostly by setting flags that the next run reads.
 */
#include "world/orders/production.h"

#include <algorithm>

#include "base/config.h"
#include "base/number.h"
#include "world/config/entity_factory.h"
#include "world/core/battle_view.h"
#include "world/core/gui_notifier.h"
#include "world/core/logical_world.h"
#include "world/core/player.h"

namespace qor {

// m_goldCost must stay declared before m_goldRate, which is computed from it. The cast keeps
// fractions: 100 gold over 200 ticks gives 0.5 per tick, where integer division would give 0.
ActionAbstractProduction::ActionAbstractProduction(int tick, Entity& entity, std::string transactionId)
    : ActionAbstractGui(tick, std::move(transactionId), entity._getOwner()),
      m_entity(entity),
      m_goldCost(entity._getParentFactory()._getProductionInfo().requiredGold),
      m_goldRate(m_goldCost / static_cast<double>(entity._getParentFactory()._getProductionInfo().duration)),
      m_lastTick(tick) {}

IGuiAction::Status ActionAbstractProduction::_status() const {
    // The order matters: a production that is both paused and cancelled counts as cancelled, so
    // _resume() can't revive it.
    return m_cancelled ? CANCELED : m_paused ? PAUSED : m_limited ? LIMITED : RUNNING;
}

bool ActionAbstractProduction::_execute() {
    // The result is remembered so that _resume() knows whether it has to add the action to the
    // world again.
    m_scheduled = m_started ? laterRun() : firstRun();
    return m_scheduled;
}

// Call this only while no slot is held, because each success registers the entity with the limiter
// once more.
bool ActionAbstractProduction::takeSlots() {
    EntityLimiter& limiter = m_owner._getPlayer()._getLimiter();
    m_limited = !limiter._canBuild(m_entity._getParentFactory());
    if (!m_limited) limiter._entityAdded(m_entity._getParentFactory());
    return !m_limited;
}

bool ActionAbstractProduction::firstRun() {
    notifier()._actionFirstRound(shared_from_this());
    if (!begins()) {
        // Nothing has been paid or registered yet, so there is nothing to give back. m_started
        // stays false, which makes later calls of _pause() and _cancel() do nothing.
        m_cancelled = true;
        notifier()._actionCancelled(shared_from_this());
        return false;
    }
    world()._runActionKeepers(m_entity, m_entity._getEntityActionKeepers()._getBuildStartedActionKeepers());
    m_started = true;
    m_lastTick = m_tick;
    // The player's current outcome includes this rate while production is active. Pausing,
    // finishing, or cancelling an unpaused production must subtract it exactly once.
    m_owner._getPlayer()._getResourceLogic()._addCurrentOutcome(m_goldRate);
    // Reaching the limit doesn't end the action. It has already begun, and laterRun() keeps trying
    // to get a slot.
    if (!takeSlots())
        notifier()._writeToConsole(m_entity.isTower() ? "Tower limit reached." : "Unit limit reached.",
                                   m_owner._getName());
    ++m_tick;
    return true;
}

bool ActionAbstractProduction::laterRun() {
    if (m_limited) {
        // Checked before takeSlots(), so that a paused production doesn't occupy a slot.
        if (hasStopped()) return false;
        if (!takeSlots()) {
            // Moving m_lastTick along keeps the waiting time from piling up: once a slot is free,
            // only the interval since the last check is charged.
            m_lastTick = m_tick;
            m_tick += GameConfig::CHECK_PRODUCTION_LIMITED_RATE;
            return true;
        }
    }
    pay(m_tick - m_lastTick);
    m_lastTick = m_tick;

    if (hasStopped()) return false;
    if (m_goldCost <= m_goldPaid) {
        finish();
        return false;
    }
    if (m_goldCost < m_goldPaid + m_goldRate)
        m_tick += toInt32(std::ceil((m_goldCost - m_goldPaid) / m_goldRate));
    else
        ++m_tick;
    return true;
}

void ActionAbstractProduction::pay(int ticks) {
    ResourceLogic& resources = m_owner._getPlayer()._getResourceLogic();
    double payment = ticks * m_goldRate;
    // The last payment is cut to the remainder: with a price of 100 and 99.75 paid, a rate of 0.5
    // takes only 0.25.
    if (m_goldPaid + payment > m_goldCost) payment = m_goldCost - m_goldPaid;
    // With too little gold, all that is left is taken. If 6 is due and the player has 4, 4 is paid
    // and the rest is spread over later ticks.
    if (!resources._hasEnoughtGold(payment)) payment = resources._getResourceContainer()._gold();
    resources._substractGold(payment);
    m_goldPaid += payment;
    // A free entity counts as complete, which also avoids dividing by zero.
    const int percent = m_goldCost == 0 ? 100 : toInt32(m_goldPaid / m_goldCost * 100);
    // The current progress is the lower bound, so the displayed value never falls.
    _setProgress(std::clamp(percent, _progress(), 100));
    if (m_goldCost > m_goldPaid) advanced(percent);
}

bool ActionAbstractProduction::hasStopped() {
    // A pause is reported only when a scheduled run meets it, so one that is resumed before that
    // run is never announced. Cancelling has its own report in _cancel().
    if (m_paused && !m_cancelled) notifier()._actionPaused(shared_from_this());
    return m_paused || m_cancelled;
}

void ActionAbstractProduction::finish() {
    // Set before the notifications, so that a pause or cancellation from now on has no effect.
    m_finished = true;
    m_owner._getPlayer()._getResourceLogic()._addCurrentOutcome(-m_goldRate);
    m_owner._getCounter()._countBuilt(m_entity);
    notifier()._actionFinished(shared_from_this());
    finished();
}

void ActionAbstractProduction::_pause() {
    if (!m_started || m_paused || m_finished || m_cancelled) return;
    m_owner._getPlayer()._getResourceLogic()._addCurrentOutcome(-m_goldRate);
    m_paused = true;
}

void ActionAbstractProduction::_resume() {
    if (_status() != PAUSED) return;
    m_paused = false;
    m_owner._getPlayer()._getResourceLogic()._addCurrentOutcome(m_goldRate);
    if (!m_scheduled) {  // a production that was paused only briefly is still scheduled
        m_scheduled = true;
        // Both ticks restart at the present, otherwise the time spent paused would be charged.
        m_lastTick = m_tick = world()._getCurrentTick();
        world()._addAction(std::static_pointer_cast<ActionAbstractProduction>(shared_from_this()));
    }
    notifier()._actionResumed(shared_from_this());
}

void ActionAbstractProduction::_cancel() {
    if (!m_started || m_finished || m_cancelled) return;
    ResourceLogic& resources = m_owner._getPlayer()._getResourceLogic();
    resources._refundGold(m_goldPaid);
    // A paused production has already had its rate subtracted by _pause().
    if (!m_paused) resources._addCurrentOutcome(-m_goldRate);
    m_cancelled = true;
    // While the limit is reached no slot is held, so there is none to release.
    if (!m_limited) m_owner._getPlayer()._getLimiter()._entityRemoved(m_entity._getParentFactory());
    notifier()._actionCancelled(shared_from_this());
    cancelled();
}

ActionTowerBuild::ActionTowerBuild(int tick, Entity& tower, GridPoint cell, std::string transactionId)
    : ActionAbstractProduction(tick, tower, std::move(transactionId)), m_cell(cell) {
    tower.setStartPosition(_getPointFromIntPoint(_gridToScreenCenter(cell, MapConfig::TILE_WIDTH)));
}

// A player may build only one tower at a time from each group in the control panel. Towers are paid for while
// they are built, so a player without gold could otherwise block the ground with many unfinished towers.
bool ActionTowerBuild::isAllowed() const {
    const BaseEntityFactory& kind = m_entity._getParentFactory();
    return !m_owner.isMakingLike(kind) && world()._checkBuildPlace(kind, m_cell) == BuildPlace::FREE;
}

bool ActionTowerBuild::begins() {
    // The check must precede _placeTower, which puts the tower on the very cell being checked.
    if (!isAllowed()) return false;
    world()._placeTower(m_entity);
    world()._show(&IBattleView::_buildBegun, m_entity, shared_from_this());
    return true;
}

void ActionTowerBuild::advanced(int percent) {
    world()._show(&IBattleView::_buildProgress, m_entity, percent);
}

void ActionTowerBuild::finished() {
    world()._show(&IBattleView::_addSound, "Postavenie_veze", m_entity._getLogicalPosition());
    world()._runTower(m_entity);
    world()._show(&IBattleView::_addGEntity, m_entity);
    world()._show(&IGEntity::_setGraphicsShowPromotion, m_entity,
                  m_entity._getParentFactory()._getProductionInfo().entityLevel);
    world()._show(&IBattleView::_buildFinished, m_entity);
}

void ActionTowerBuild::cancelled() {
    world()._removeBuildingEntity(m_entity);
    world()._show(&IBattleView::_buildCancelled, m_entity);
}

bool ActionUnitProduce::begins() {
    if (m_owner.isMakingLike(m_entity._getParentFactory())) return false;
    // The unit stays registered as in production until finished() or cancelled() removes it.
    m_owner.addUnitInProduction(m_entity);
    return true;
}

void ActionUnitProduce::cancelled() { m_owner.removeUnitInProduction(m_entity); }

void ActionUnitProduce::finished() {
    m_owner.removeUnitInProduction(m_entity);
    m_owner._getPlayer()._addUnitToEntityContainer(m_entity);
    world()._runActionKeepers(m_entity, m_entity._getEntityActionKeepers()._getBuildFinishedActionKeepers());
}

bool ActionProduceChange::_execute() {
    switch (m_change) {
        case PAUSE:
            m_production->_pause();
            break;
        case RESUME:
            m_production->_resume();
            break;
        case CANCEL:
            m_production->_cancel();
            break;
    }
    // The change is applied in a single run. The production itself stays in the world until its
    // own next run.
    return false;
}

}  // namespace qor
