#pragma once

#include "battle/gui.h"
#include "world/orders/sending.h"

namespace qor {

// Sends the units that are assigned to the player's portals. Sent units stay in the base until the order is
// carried out, but no longer count as waiting.
class PortalSends : public Listener {
public:
    explicit PortalSends(BattleGui& gui);

    // Returns the number of assigned units that haven't been sent.
    int waiting(int portal, const std::string& factory) const;
    bool isReady(int portal) const;
    // Sends all waiting units of the portal over these cells. Returns false if no units are waiting.
    bool send(int portal, const std::vector<GridPoint>& cells);

    Signal<> changed;

private:
    struct Send {
        std::string transaction;
        int portal;
        UnitAmounts units;
    };

    void onOrderBegun(const std::shared_ptr<IGuiAction>& order);
    UnitAmounts waiting(int portal) const;

    BattleGui& m_gui;
    std::vector<Send> m_pending;
};

}  // namespace qor
