#include "battle/gui.h"

#include <fmt/format.h>

#include "world/entities/entity.h"

namespace qor {

BattleGui::BattleGui(BattleEngine& battle, int localPlayer, BattlePicture& shown, GlobalStage& stageOfBattle,
                     Timers& frameTimers, ISoundEngine& effects, OptionsModel& optionsInForce,
                     const HumanPlayerSettings& settingsOfLevel)
    : engine(battle),
      world(battle._getWorld()),
      player(*battle._getPlayers()[localPlayer]),
      picture(shown),
      stage(stageOfBattle),
      timers(frameTimers),
      sounds(effects),
      options(optionsInForce),
      level(settingsOfLevel) {}

bool BattleGui::isMine(const Entity& entity) const { return &entity._getOwner() == &player._getOwner(); }

std::string BattleGui::newTransactionId() {
    return fmt::format("{}:{}", player._getOwner()._getName(), ++m_lastTransaction);
}

}  // namespace qor
