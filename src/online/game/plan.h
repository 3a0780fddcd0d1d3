#pragma once

#include "lockstep/plan.h"
#include "online/game/model.h"

namespace qor {

// The plan is the same for all players, except for `ownSide`.
BattlePlan planOf(const GameModel& game, const std::string& ownName,
                  std::unique_ptr<ISynchronizationModule> synchronization);

}  // namespace qor
