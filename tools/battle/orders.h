#pragma once

#include <map>
#include <string>

#include "lockstep/dispatcher.h"
#include "world/core/player.h"

namespace qor {

// Gives an order for the player. Returns an empty text, or why the order was refused. Orders that the player
// couldn't give on the screen are refused, too.
//
//     build FACTORY X Y            on a cell of the map
//     produce FACTORY
//     pause|resume|cancel N        the battle's production number N, from 0
//     sell X Y
//     mode X Y MODE
//     upgrade X Y [N]              the tower's upgrade number N, from 0
//     buy GROUP ITEM               in the upgrade centre
//     send PORTAL FACTORY COUNT [FACTORY COUNT ...] [via X Y [X Y ...]]
std::string giveOrder(const std::string& words, Player& player, Dispatcher& dispatcher);

// Reads a file of orders, such as "600 build TowerFactoryMetalLevel1 12 7". The keys are the ticks after
// which the orders are given. Ignores empty lines and lines that start with #. Throws DataError with the
// number of a wrong line.
std::multimap<int, std::string> readOrders(const std::string& path);

// Whether the player can build the tower on this cell now. Doesn't check whether it would block the
// opponent's path.
bool canBuildOn(const Player& player, const BaseEntityFactory& factory, GridPoint cell);

}  // namespace qor
