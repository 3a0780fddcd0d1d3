/*
 * Builds a battle against the computer from the level and difficulty that the player chose. planOf
 * adds to the setup from setupOf a module that confirms orders on this machine.
 */
#include "lockstep/plan.h"

#include "base/errors.h"
#include "campaign/maps.h"

namespace qor {

BattleEngine::Setup setupOf(const ChosenLevel& chosen, const std::string& humanName) {
    const auto& [level, difficulty] = chosen;
    const PlacementDefinition& place = *level.placement;
    const HumanPlayerSettings& human = *difficulty.humanSettings;
    Mission mission = createMission(difficulty.missionId);
    // A mission without sides counts as missing.
    if (mission.sides.empty())
        throw ArgumentError(level.id + ": there is no mission '" + difficulty.missionId + "'");
    return {_getMapVOById(level.mapVoId)->_urlMapDef,
            {{{humanName, place.humanColor, place.humanPosition, human.initialMoney, human.lives},
              human.configPlayersName},
             {{level.aiPlayer->name, place.aiColor, place.aiPosition}, {}}},
            std::move(mission)};
}

BattlePlan planOf(const ChosenLevel& chosen, const std::string& humanName, Timers& timers) {
    // `ownSide` stays 0, because setupOf lists the human first; `room` stays null and the pace
    // single-player.
    return {.setup = setupOf(chosen, humanName),
            .synchronization = std::make_unique<LocalSynchronizationModule>(timers),
            .offered = *chosen.difficulty.humanSettings,
            .showTutorial = chosen.level.showTutorial};
}

}  // namespace qor
