/*
 * Turns a press on a tower and a chosen cell into a construction order. choose() marks a tower and
 * asks for the building cursor; onPlaceChosen() then ends this choice and calls build() if the
 * cell is free. A choice ends through the signal `_cursorDeativationRequired`, so `m_chosen` is
 * cleared in each group that listens to it. While `m_current` is set, a press can't choose a
 * tower, and the message about this waits for the release.
 */
#include "battle/panel/tower_group.h"

#include <fmt/format.h>

#include "lockstep/orders.h"
#include "sound/sound_names.h"
#include "world/config/entity_factory.h"

namespace qor {

TowerFactoryGroup::TowerFactoryGroup(BattleGui& gui, ProductionInfoPanel& info, const Kinds& kinds)
    : ProductionGroup(gui, info, kinds, 2, false) {
    for (const auto& each : m_items) {
        Item& item = *each;
        item.cell.pressed = [this, &item] { choose(item); };
        item.cell.released = [this](bool isOverItem) {
            if (!isOverItem && m_chosen)
                cancelChoice();  // the player dropped the tower outside the battlefield
            // Construction may have ended while the icon was held, so `m_current`, which
            // showRefusal() dereferences, is tested again.
            if (m_isRefused && m_current) showRefusal();
        };
    }
    gui._cursorDeativationRequired.add(*this, &TowerFactoryGroup::onChoiceCancelled);
    gui._buildPlaceChosen.add(*this, &TowerFactoryGroup::onPlaceChosen);
}

void TowerFactoryGroup::refresh(Item& item) {
    const bool mine = productionOf(item), busy = m_chosen || m_current;
    // The first match counts: a tower that can't be ordered looks locked even while another one is
    // being built.
    item.cell.setLook(!item.kind._canBeOrdered()  ? ItemProduction::LOCKED
                      : isPaused(item)            ? ItemProduction::PAUSED
                      : mine || m_chosen == &item ? ItemProduction::SELECTED
                      : busy                      ? ItemProduction::GREY
                                                  : ItemProduction::COLOR);
    const bool buttons = mine && m_current->canCancel;
    item.cell.swipe.showButtons(buttons, buttons, mine && !m_current->canPause);
}

const char* TowerFactoryGroup::tipOf(const Item& item) const {
    if (isPaused(item)) return "Hold to go on or cancel";
    return productionOf(item) ? "Hold to pause or cancel" : m_current ? "Built one at a time" : "";
}

void TowerFactoryGroup::choose(Item& item) {
    // Read before cancelChoice(), whose signal sets `m_chosen` to null. A press during a choice in
    // this group therefore only ends that choice.
    const bool hadChosen = m_chosen;
    cancelChoice();  // even if the chosen tower is in another group of the menu
    m_isRefused = m_current && item.kind._canBeOrdered();
    if (hadChosen || m_isRefused || !item.kind._canBeOrdered()) return;
    if (!m_gui.player._getLimiter()._canBuild(item.kind)) {
        m_gui.notifier._guiCoordAskedWriteToConsole("Tower limit reached.");
        return;
    }
    m_chosen = &item;
    m_gui._cursorActivationRequired(item.kind);
}

// Called when the pointer is released, not pressed, because the player may hold a tower's icon to pause or
// cancel its construction.
void TowerFactoryGroup::showRefusal() {
    const std::string& built = m_current->item->kind._getProductionInfo().entityName;
    m_gui.notifier._guiCoordAskedWriteToConsole(
        fmt::format("One at a time: {} is still being built.", built));
}

void TowerFactoryGroup::onPlaceChosen(GridPoint cell) {
    if (!m_chosen) return;
    // cancelChoice() clears `m_chosen`, so the item is kept first. A cell that can't be used ends
    // the choice too.
    Item& item = *m_chosen;
    cancelChoice();
    const BuildPlace answer = m_gui.world._checkBuildPlace(item.kind, cell);
    if (answer == BuildPlace::FREE) return build(item, cell);
    if (answer == BuildPlace::BLOCKING) m_gui.notifier._guiCoordAskedWriteToConsole("Blocking!!!");
    m_gui.sounds._addSound(ExternalSoundDataNames::ZAKAZ);
}

void TowerFactoryGroup::build(Item& item, GridPoint cell) {
    // One id links the tracked production, the order and the contour on the battlefield.
    const std::string id = m_gui.newTransactionId();
    trackProduction(item, id);
    m_gui.order(OperationTowerBuild(m_gui.player._getOwner(), cell, item.kind, id));
    m_gui._gStageDrawContour(id, item.kind._getSettings().gui->buildPlaceIconId,
                             _gridToScreenCenter(cell, MapConfig::TILE_WIDTH));
}

}  // namespace qor
