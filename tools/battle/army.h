#pragma once

#include <string>
#include <vector>

#include "world/core/player.h"

namespace qor {

// The army of a scripted player. It consists of one type of unit. When the units fill all slots, they leave
// through all portals at once and take the route with the fewest towers.
class Army {
public:
    Army(Player& player, const Player& enemy, double share)
        : m_player(player), m_enemy(enemy), m_share(share) {}

    std::string unit = "Tank";

    // Returns the orders that the army gives after the current tick, in the format of orders.h.
    std::vector<std::string> think();

private:
    bool isComplete() const;
    std::string safestRoute() const;
    double danger(GridPoint from, GridPoint to) const;

    Player& m_player;
    const Player& m_enemy;
    double m_share;  // part of the player's income that is spent on units
    double m_lastGold = 0;
    double m_budget = 0;
};

}  // namespace qor
