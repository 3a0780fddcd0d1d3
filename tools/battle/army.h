#pragma once

#include <string>
#include <vector>

#include "world/core/player.h"

namespace qor {

// How a scripted player attacks: with one kind of unit, for which it saves until they fill all slots. Then
// all leave at once, through every gate, and go where the fewest towers reach them.
class Army {
public:
    Army(Player& player, const Player& enemy, double share)
        : m_player(player), m_enemy(enemy), m_share(share) {}

    std::string unit = "Tank";

    // What it orders after the present tick, in words.
    std::vector<std::string> think();

private:
    bool isGathered() const;
    std::string quietWay() const;
    double danger(GridPoint from, GridPoint to) const;

    Player& m_player;
    const Player& m_enemy;
    double m_share;  // of the gold that comes in
    double m_lastGold = 0;
    double m_warChest = 0;
};

}  // namespace qor
