#pragma once

#include "messages/messages.h"
#include "online/game/model.h"
#include "world/core/counters.h"

namespace qor {

// Reports of a multiplayer battle to the server, for the statistics.
SendBattleStartRequest reportOfStart(const GameModel& game);
SendBattleEndRequest reportOfEnd(const GameModel& game, const std::vector<BattleRecordFromCounter>& records);

}  // namespace qor
