#pragma once

#include "battle/gui.h"

namespace qor {

// Follows a battle on the screen, to fight it again without one.
class ReplayCheck : public Listener {
public:
    ReplayCheck(const ChosenLevel& level, BattleGui& gui);

    void remember();          // how it stands now; once it is decided, no more
    void mustBeSame() const;  // up to there, by the same orders; throws Error

    const ChosenLevel level;

private:
    void onConfirmed(const Operations& orders) {
        m_orders.insert(m_orders.end(), orders.begin(), orders.end());
    }
    void onDecided(bool) { m_decided = true; }

    const LogicalWorld& m_world;
    const std::string m_player;
    Operations m_orders;
    bool m_decided = false;
    int m_tick = 0;
    uint64_t m_hash = 0;
};

}  // namespace qor
