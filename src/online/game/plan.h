#pragma once

#include "lockstep/plan.h"
#include "online/game/model.h"

namespace qor {

// As the host's game says, which all have got from him.
BattlePlan planOf(const GameModel& game, const std::string& ownName,
                  std::unique_ptr<ISynchronizationModule> synchronization);

}  // namespace qor
