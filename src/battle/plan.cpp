#include "battle/plan.h"

namespace qor {

BattlePlan planOf(const ChosenLevel& chosen, const std::string& humanName, Timers& timers) {
    return {.setup = setupOf(chosen, humanName),
            .synchronization = std::make_unique<LocalSynchronizationModule>(timers),
            .offered = *chosen.difficulty.humanSettings,
            .showTutorial = chosen.level.showTutorial};
}

}  // namespace qor
