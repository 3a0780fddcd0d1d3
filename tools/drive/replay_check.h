#pragma once

#include "battle/gui.h"

namespace qor {

// Records the orders of a battle on the screen, and checks that they lead to the same state without a screen.
class ReplayCheck : public Listener {
public:
    ReplayCheck(const ChosenLevel& level, BattleGui& gui);

    void recordState();  // does nothing once the battle is decided
    void check() const;  // throws Error if the orders lead to another state than the recorded one

    const ChosenLevel level;

private:
    void onConfirmed(const Operations& orders) {
        m_orders.insert(m_orders.end(), orders.begin(), orders.end());
    }
    void onDecided(bool) { m_isDecided = true; }

    const LogicalWorld& m_world;
    const std::string m_player;
    Operations m_orders;
    bool m_isDecided = false;
    int m_tick = 0;
    uint64_t m_hash = 0;
};

}  // namespace qor
