#pragma once

#include <map>
#include <string>

#include "lockstep/dispatcher.h"
#include "world/core/player.h"

namespace qor {

// Orders written as words, as a player gives them with the mouse:
//
//     build FACTORY X Y            cells of the map
//     produce FACTORY
//     pause|resume|cancel N        the productions of the battle, from 0
//     sell X Y
//     mode X Y MODE
//     upgrade X Y [N]              the tower's upgrades, from 0
//     buy GROUP ITEM               in the upgrade centre
//     send PORTAL FACTORY COUNT [FACTORY COUNT ...] [via X Y [X Y ...]]
//
// What the battle's screen would not let a player do is refused with the reason; else the answer is empty and
// the order is on its way.
std::string giveOrder(const std::string& words, Player& player, Dispatcher& dispatcher);

// Orders by the tick after which they are given: "600 build TowerFactoryMetalLevel1 12 7". Empty lines and
// those that begin with # are passed over. Throws DataError with the line.
std::multimap<int, std::string> readOrders(const std::string& path);

// Cells where the player may build such a tower now. Whether one would cut the opponent's way isn't asked.
bool canBuildThere(const Player& player, const BaseEntityFactory& factory, GridPoint cell);

}  // namespace qor
