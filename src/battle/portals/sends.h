#pragma once

#include "battle/gui.h"
#include "world/orders/sending.h"

namespace qor {

// Sends the units at the player's portals to attack. Until the order is carried out, the same units can't be
// sent again.
class PortalSends : public Listener {
public:
    explicit PortalSends(BattleGui& gui);

    // Returns the number of assigned units that haven't been sent.
    int waiting(int portal, const std::string& factory) const;
    bool isReady(int portal) const;
    // Sends the waiting units along a route through `cells`. Returns false if no units are waiting.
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
