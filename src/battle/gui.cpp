/*
 * Resolves which of the two players is local, prepares the portal units for each of that player's
 * unit factories, and answers small questions that the panels share.
 */
#include "battle/gui.h"

#include <fmt/format.h>

#include "display/settings.h"
#include "world/config/entity_factory.h"
#include "world/entities/entity.h"

namespace qor {

// `localPlayer` must be 0 or 1, since the opponent is found as 1 - localPlayer.
BattleGui::BattleGui(const BattleGuiSetup& parts, int localPlayer)
    : BattleGuiSetup(parts),
      world(engine._getWorld()),
      player(*engine._getPlayers()[localPlayer]),
      opponent(*engine._getPlayers()[1 - localPlayer]) {
    for (const auto& kind : player._getUnitFactories()) {
        const std::string& factory = kind->_getFactoryName();
        m_portalUnits.try_emplace(factory, *player._getContainer(factory), player._getPortals().size());
    }
}

IntPoint BattleGui::viewSize() {
    return {static_cast<int>(SettingsMaster::_screenWidth), PerLayout<int>{560, 427, 444, 560}.current()};
}

bool BattleGui::isMine(const Entity& entity) const { return &entity._getOwner() == &player._getOwner(); }

std::string BattleGui::newTransactionId() {
    // The counter rises first, so the first id ends in 1.
    return fmt::format("{}:{}", player._getOwner()._getName(), ++m_lastTransaction);
}

}  // namespace qor
