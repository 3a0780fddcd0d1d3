#include "battle/gui.h"

#include <fmt/format.h>

#include "display/settings.h"
#include "world/entities/entity.h"

namespace qor {

BattleGui::BattleGui(const Parts& parts, int localPlayer)
    : engine(parts.engine),
      world(engine._getWorld()),
      player(*engine._getPlayers()[localPlayer]),
      reports(parts.reports),
      picture(parts.picture),
      stage(parts.stage),
      timers(parts.timers),
      sounds(parts.sounds),
      options(parts.options),
      optionsKeeper(parts.optionsKeeper),
      avatars(parts.avatars),
      level(parts.level),
      betweenPeople(parts.betweenPeople) {}

IntPoint BattleGui::viewSize() {
    return {static_cast<int>(SettingsMaster::_screenWidth), PerLayout<int>{560, 427, 444, 560}.here()};
}

bool BattleGui::isMine(const Entity& entity) const { return &entity._getOwner() == &player._getOwner(); }

std::string BattleGui::newTransactionId() {
    return fmt::format("{}:{}", player._getOwner()._getName(), ++m_lastTransaction);
}

}  // namespace qor
