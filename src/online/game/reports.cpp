/*
 * Translates the game's own data into the two reports for the server, one at the start of a battle
 * and one at its end. Both carry the game's id, which ties them together; the map and the players'
 * colours and positions appear only in the first. The functions only copy, so they can be called
 * again for a repeated attempt.
 */
#include "online/game/reports.h"

#include "base/colors.h"

namespace qor {

SendBattleStartRequest reportOfStart(const GameModel& game) {
    SendBattleStartRequest report;
    report.GameID = game._gameId;
    report.HostID = game._hostName;
    report.MapID = game._map->_id;
    // The speed is the common frame rate, limited by the slowest player, and not this player's own
    // rate.
    report.GameSpeed = game._getGameFrameRate();
    for (const auto& player : game._players) {
        const auto entry = std::make_shared<MatchHistoryPlayer>();
        entry->PlayerName = player->_gameProfileName;
        entry->Position = player->_position;
        // The game stores colours by name, but the report needs them as numbers.
        entry->Color = ColorDefinition::_getColorAsInt(player->_color);
        report.Players.push_back(entry);
    }
    return report;
}

// Makes one entry for each record, in the same order. The results come from the records alone; the
// game contributes nothing but its id.
SendBattleEndRequest reportOfEnd(const GameModel& game, const std::vector<BattleRecordFromCounter>& records) {
    SendBattleEndRequest report;
    report.GameID = game._gameId;
    for (const BattleRecordFromCounter& record : records) {
        const auto entry = std::make_shared<BattleRecord>();
        entry->ProfileName = record._profileName;
        entry->IsWinner = record._isWinner;
        entry->ResourcesAcquired = record._resourcesAcquired;
        entry->MaxTowersCount = record._maxTowersCount;
        entry->MaxUnitsCount = record._maxUnitsCount;
        entry->TicksCount = record._ticksCount;
        entry->LivesLost = record._livesLost;
        entry->FinishType = record._finishType;
        entry->UnitsCreated = record._unitsCreated;
        entry->TowersCreated = record._towersCreated;
        entry->EnemyUnitsDestroyed = record._enemyUnitsDestroyed;
        entry->EnemyTowersDestroyed = record._enemyTowersDestroyed;
        entry->MyUnitsDestroyed = record._myUnitsDestroyed;
        entry->MyTowersDestroyed = record._myTowersDestroyed;
        entry->LevelsReachedTicks = record._levelsReached;
        report.BattleRecordList.push_back(entry);
    }
    return report;
}

}  // namespace qor
