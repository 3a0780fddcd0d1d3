/*
 * Declares the conversions from a game and its battle records to the server's reports.
 */
#pragma once

#include "messages/messages.h"
#include "online/game/model.h"
#include "world/core/counters.h"

namespace qor {

SendBattleStartRequest reportOfStart(const GameModel& game);
SendBattleEndRequest reportOfEnd(const GameModel& game, const std::vector<BattleRecordFromCounter>& records);

}  // namespace qor
