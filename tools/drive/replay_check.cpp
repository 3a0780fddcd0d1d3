/*
 * Collects the confirmed orders of a running battle together with the latest recorded tick and
 * hash, then plays the same orders in a second engine up to that tick and compares the hashes.
 * recordState() has to run before check(), which has nothing to compare with otherwise.
 */
#include "tools/drive/replay_check.h"

#include <fmt/format.h>

#include "base/errors.h"
#include "lockstep/plan.h"

namespace qor {

ReplayCheck::ReplayCheck(const ChosenLevel& chosen, BattleGui& gui)
    : level(chosen), m_world(gui.world), m_player(gui.player._getOwner()._getName()) {
    gui.engine._getDispatcher()._confirmed.add(*this, &ReplayCheck::onConfirmed);
    gui._battleDecided.add(*this, &ReplayCheck::onDecided);
}

void ReplayCheck::recordState() {
    if (m_isDecided) return;
    m_tick = m_world._getCurrentTick();
    m_hash = m_world.hash();
}

void ReplayCheck::check() const {
    // Declared before the engine that refers to them, so they are destroyed after it.
    IBattleView nobodyLooks;
    IGuiNotifier nobodyListens;
    BattleEngine battle(setupOf(level, m_player), std::make_unique<RecordedSynchronizationModule>(m_orders),
                        Dispatcher::SINGLEPLAYER, nobodyLooks, nobodyListens);
    LogicalWorld& world = battle._getWorld();
    while (world._getCurrentTick() < m_tick) world._tickWorld();
    if (world.hash() != m_hash)
        throw Error(
            fmt::format("without a screen, the same orders lead to another state at tick {}", m_tick));
}

}  // namespace qor
