#pragma once

#include <string>
#include <utility>
#include <vector>

#include "world/entities/route.h"
#include "world/orders/gui_action.h"

namespace qor {

class Portal;

constexpr int MOST_WAYPOINTS = 8;  // of a way that a player draws, with both ends

// From the portal's gate over some cells to the enemy's base.
Waypoints wayThrough(const Portal& portal, const std::vector<GridPoint>& cells);

using UnitAmounts = std::vector<std::pair<std::string, int>>;  // by factory name, in the order of taking

// Units leave the base through a portal, the fastest first, each after the delay of the one before. Sends
// through the same portal wait for each other.
class ActionPortalSend : public ActionAbstractGui {
public:
    // Takes the units out of the base at once.
    ActionPortalSend(int tick, Owner& owner, int portalId, const UnitAmounts& units, Waypoints path,
                     std::string transactionId);

    bool _execute() override;

private:
    Portal& m_portal;
    Waypoints m_path;
    int m_startTick;
    bool m_started = false;
    std::vector<Entity*> m_units;  // the last one leaves next
};

// A unit appears on the map. Its route and the place where it begins are set by then.
class ActionPlaceEntity : public IAction {
public:
    ActionPlaceEntity(int tick, Entity& unit) : IAction(tick), m_unit(unit) {}
    bool _execute() override;

private:
    Entity& m_unit;
};

}  // namespace qor
