/*
 * Follows the single production of a group from the order to its end. A derived class calls
 * `trackProduction` with a transaction id; the notifier's signals then supply the action and
 * change which buttons work, until `onEnded` clears `m_current`. Each handler first checks the id,
 * and `onFrame` carries the resulting state to the cells.
 */
#include "battle/panel/production_group.h"

#include "lockstep/orders.h"
#include "world/config/entity_factory.h"

namespace qor {

ProductionGroup::ProductionGroup(BattleGui& gui, ProductionInfoPanel& info, const Kinds& kinds, int columns,
                                 bool takesAmounts)
    : m_gui(gui), m_columns(columns) {
    for (BaseEntityFactory* const kind : kinds) {
        const std::string& icon = kind->_getSettings().gui->controlPanelIconId;
        // Items are allocated one by one, because `m_current` keeps a pointer to an item, which
        // must stay valid when the vector grows.
        Item& item = *m_items.emplace_back(new Item{*kind, ItemProduction(gui.stage, icon, takesAmounts)});
        item.cell.entered = [&info, kind] { info._open(*kind); };
        item.cell.exited = [&info] { info._close(); };
        // One button serves both purposes: it pauses if that is possible, and otherwise tries to
        // resume.
        item.cell.swipe.pauseClicked = [this] { m_current && m_current->canPause ? pause() : resume(); };
        item.cell.swipe.cancelClicked = [this] { cancel(); };
        addAt(item.cell, ItemProduction::placeOf(std::ssize(m_items) - 1, columns));
    }
    gui.stage._onEnterFrame.add(*this, &ProductionGroup::onFrame);
    gui.notifier._guiNotifActionFirstRound.add(*this, &ProductionGroup::onFirstRound);
    gui.notifier._guiNotifActionPaused.add(*this, &ProductionGroup::onPaused);
    gui.notifier._guiNotifActionResumed.add(*this, &ProductionGroup::onResumed);
    gui.notifier._guiNotifActionFinished.add(*this, &ProductionGroup::onEnded);
    gui.notifier._guiNotifActionCanceled.add(*this, &ProductionGroup::onEnded);
}

const ProductionGroup::Production* ProductionGroup::productionOf(const Item& item) const {
    // The pointer leads into `m_current`, so it must not be kept beyond the end of the production.
    return m_current && m_current->item == &item ? &*m_current : nullptr;
}

bool ProductionGroup::isPaused(const Item& item) const {
    const Production* const production = productionOf(item);
    return production && production->action && production->action->_status() == IGuiAction::PAUSED;
}

std::optional<int> ProductionGroup::progress() const {
    // Also empty between the order and the first round, when there is no action yet.
    return m_current && m_current->action ? std::optional(m_current->action->_progress()) : std::nullopt;
}

void ProductionGroup::onFrame() {
    for (const auto& item : m_items) {
        // Every other item gets an empty value, which hides its indicator.
        item->cell.setProgress(productionOf(*item) ? progress() : std::nullopt);
        refresh(*item);
        item->cell.tooltip = item->kind._canBeOrdered() ? tipOf(*item) : "An upgrade unlocks it";
    }
}

// The order is carried out some ticks later, but the buttons change immediately.
void ProductionGroup::pause() {
    // Needs a current production with an action. `canPause` implies this, because `onFirstRound`
    // sets the action before the flag; other callers must make sure themselves.
    m_gui.order(OperationProducePause(m_current->action->_getTxID()));
    m_current->canPause = false;
}

void ProductionGroup::resume() {
    // Checks for an action itself, since a click also leads here when the production hasn't begun.
    if (m_current && m_current->action) m_gui.order(OperationProduceResume(m_current->action->_getTxID()));
}

void ProductionGroup::cancel() {
    if (!m_current || !m_current->canCancel) return;
    m_gui.order(OperationProduceCancel(m_current->action->_getTxID()));
    // Clearing both flags keeps a second click from ordering another cancellation. `m_current`
    // remains until the notifier reports the end.
    m_current->canPause = m_current->canCancel = false;
}

bool ProductionGroup::isCurrent(const Action& action) const {
    // The id is known from the moment of the order, so it can match an action that this group
    // hasn't seen before.
    return m_current && m_current->transactionId == action->_getTransactionId();
}

void ProductionGroup::onFirstRound(const Action& action) {
    if (!isCurrent(action)) return;
    m_current->action = action;
    m_current->canPause = m_current->canCancel = true;
}

void ProductionGroup::onPaused(const Action& action) {
    if (!isCurrent(action)) return;
    m_current->canPause = false;
    m_current->canCancel = true;
}

// After resuming a unit's production, the player must pause it again before they can cancel it.
void ProductionGroup::onResumed(const Action& action) {
    if (!isCurrent(action)) return;
    m_current->canPause = true;
    m_current->canCancel = m_current->item->kind.isTowerFactory();
}

void ProductionGroup::onEnded(const Action& action) {
    if (!isCurrent(action)) return;
    // Cleared before the hook is called, so that an override can track the next production right
    // there without losing it.
    m_current.reset();
    onProductionEnded();
}

}  // namespace qor
