/*
 * Turns the agreed game into the plan from which the battle is built, keeping the order of the
 * players, since every participant must get the same sides.
 */
#include "online/game/plan.h"

#include <algorithm>

namespace qor {

BattlePlan planOf(const GameModel& game, const std::string& ownName,
                  std::unique_ptr<ISynchronizationModule> synchronization) {
    BattlePlan plan{.setup = {game._map->_urlMapDef, {}, {}},
                    .synchronization = std::move(synchronization),
                    .pace = Dispatcher::MULTIPLAYER,
                    .isMultiplayer = true};
    for (const auto& player : game._players) {
        const auto& positions = game._map->_positions;
        // The plan holds the position's index in the map's list: the third position becomes 2.
        // GameModel accepts only positions from this list, so the search succeeds.
        const auto position = std::ranges::find(positions, player->_position) - positions.begin();
        // The size before push_back() is the index that this player is about to get: 0 for the
        // first player, the host, and 1 for the second.
        if (player->_gameProfileName == ownName) plan.ownSide = static_cast<int>(plan.setup.players.size());
        plan.setup.players.push_back(
            {{player->_gameProfileName, player->_color, static_cast<int>(position)}, {}});
    }
    return plan;
}

}  // namespace qor
