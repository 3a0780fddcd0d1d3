#pragma once

#include "battle/gui.h"
#include "world/orders/sending.h"

namespace qor {

// Sends the units that are set aside for the player's portals. They still stand in the base for some ticks,
// but count no more.
class PortalSends : public Listener {
public:
    explicit PortalSends(BattleGui& gui);

    // Those that nobody has sent yet.
    int waiting(int portal, const std::string& factory) const;
    bool isReady(int portal) const;
    // Over some cells to the enemy's base. False when none wait there.
    bool send(int portal, const std::vector<GridPoint>& cells);

    Signal<> changed;

private:
    struct Send {
        std::string transaction;
        int portal;
        UnitAmounts units;
    };

    void left(const std::shared_ptr<IGuiAction>& order);
    UnitAmounts waiting(int portal) const;

    BattleGui& m_gui;
    std::vector<Send> m_underWay;
};

}  // namespace qor
