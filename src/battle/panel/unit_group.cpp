/*
 * Turns taps and swipes on unit icons into production orders, one at a time. orderOne() begins
 * production if none is running and otherwise appends the item to `m_queue`; onProductionEnded()
 * begins the first item of the queue. The queue holds units of different types in one common
 * order, and waiting() counts those of one type.
 */
#include "battle/panel/unit_group.h"

#include <algorithm>

#include "lockstep/orders.h"
#include "sound/sound_names.h"
#include "world/config/entity_factory.h"

namespace qor {
namespace {

// Orders for several units are reduced so that at most this many of a type wait in the queue. Orders for
// single units aren't limited.
constexpr int MAX_WAITING = 35;
// If the player cancels more units than are waiting, by over this number, production is paused.
constexpr int PAUSE_THRESHOLD = 5;

}  // namespace

UnitFactoryGroup::UnitFactoryGroup(BattleGui& gui, ProductionInfoPanel& info, const Kinds& kinds)
    : ProductionGroup(gui, info, kinds, 1, true) {
    for (const auto& each : m_items) {
        Item& item = *each;
        item.cell.clicked = [this, &item] { tap(item); };
        item.cell.swipe.swiped = [this, &item](int amount) { order(item, amount); };
    }
}

void UnitFactoryGroup::refresh(Item& item) {
    item.cell.setLook(!item.kind._canBeOrdered() ? ItemProduction::LOCKED
                      : isPaused(item)           ? ItemProduction::PAUSED
                                                 : ItemProduction::COLOR);
    item.cell.setNumber(waiting(item));
    const Production* const production = productionOf(item);
    item.cell.swipe.showButtons(production && production->canPause, production && production->canCancel,
                                false);
}

void UnitFactoryGroup::tap(Item& item) {
    if (!item.kind._canBeOrdered()) return;
    m_gui.sounds._addSound(ExternalSoundDataNames::GUI_STAVANIE_JEDNOTIEK);
    // Tapping a paused item only resumes production and doesn't order another unit.
    isPaused(item) ? resume() : orderOne(item);
}

void UnitFactoryGroup::order(Item& item, int amount) {
    // A swipe that ends after the menu for units was closed is ignored.
    if (!item.kind._canBeOrdered() || !m_gui.panels._isOpened(GuiCoordinator::UNITS)) return;
    // With 30 waiting units, a swipe for 10 orders 5.
    amount = std::min(amount, MAX_WAITING - waiting(item));
    for (int i = 0; i < amount; ++i) orderOne(item);
    if (amount < 0) cancelWaiting(item, -amount);
}

void UnitFactoryGroup::orderOne(Item& item) { m_current ? m_queue.push_back(&item) : begin(item); }

void UnitFactoryGroup::cancelWaiting(Item& item, int amount) {
    const Production* const production = productionOf(item);
    // Tested before the queue shrinks: with 3 waiting units, canceling 9 also pauses production,
    // canceling 8 doesn't.
    if (waiting(item) + PAUSE_THRESHOLD < amount && production && production->canPause) pause();
    // Searches from the end, so the latest orders go first. base() points behind the found
    // element, hence std::prev.
    for (; amount > 0 && waiting(item) > 0; --amount)
        m_queue.erase(std::prev(std::find(m_queue.rbegin(), m_queue.rend(), &item).base()));
}

void UnitFactoryGroup::begin(Item& item) {
    const std::string id = m_gui.newTransactionId();
    trackProduction(item, id);
    m_gui.order(OperationProduceUnit(m_gui.player._getOwner(), item.kind, id));
}

void UnitFactoryGroup::onProductionEnded() {
    if (m_queue.empty()) return;
    Item& next = *m_queue.front();
    // Removed before begin(), so waiting() no longer counts the unit.
    m_queue.erase(m_queue.begin());
    begin(next);
}

int UnitFactoryGroup::waiting(const Item& item) const {
    return static_cast<int>(std::count(m_queue.begin(), m_queue.end(), &item));
}

}  // namespace qor
