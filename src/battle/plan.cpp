/*
 * Translates a chosen level and difficulty into the setup of a battle between a human and a
 * computer player, and joins it with local synchronization.
 */
#include "battle/plan.h"

#include "campaign/maps.h"

namespace qor {

BattleEngine::Setup setupOf(const ChosenLevel& chosen, const std::string& humanName) {
    const auto& [level, difficulty] = chosen;
    const PlacementDefinition& place = *level.placement;
    const HumanPlayerSettings& human = *difficulty.humanSettings;
    // Without a configuration named by the difficulty, the one under the player's own name is
    // used.
    const bool ownConfig = human.configPlayersName != HumanPlayerSettings::EMPTY_CONFIG;
    // The map is dereferenced at once, so `mapVoId` must belong to a known map.
    return {_getMapVOById(level.mapVoId)->_urlMapDef,
            {{{humanName, place.humanColor, place.humanPosition, human.initialMoney, human.lives},
              ownConfig ? human.configPlayersName : humanName},
             {{level.aiPlayer->name, place.aiColor, place.aiPosition}, level.aiPlayer->name}},
            createMission(difficulty.missionId)};
}

BattlePlan planOf(const ChosenLevel& chosen, const std::string& humanName, Timers& timers) {
    return {.setup = setupOf(chosen, humanName),
            .synchronization = std::make_unique<LocalSynchronizationModule>(timers),
            .offered = *chosen.difficulty.humanSettings,
            .showTutorial = chosen.level.showTutorial};
}

}  // namespace qor
