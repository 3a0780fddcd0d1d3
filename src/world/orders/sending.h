#pragma once

#include <string>
#include <utility>
#include <vector>

#include "world/entities/route.h"
#include "world/orders/gui_action.h"

namespace qor {

class Portal;

constexpr int MAX_WAYPOINTS = 8;  // of a route that a player draws, including both ends

// Creates a route from the portal over the given cells to the enemy's base.
Waypoints routeThrough(const Portal& portal, const std::vector<GridPoint>& cells);

using UnitAmounts = std::vector<std::pair<std::string, int>>;  // by factory name; taken in this order

// Sends units through a portal, the fastest first. Each unit follows after the portal delay of the one
// before. A portal sends one group of units at a time.
class ActionPortalSend : public ActionAbstractGui {
public:
    // Removes the units from the base immediately, before the action runs.
    ActionPortalSend(int tick, Owner& owner, int portalId, const UnitAmounts& units, Waypoints waypoints,
                     std::string transactionId);

    bool _execute() override;

private:
    Portal& m_portal;
    Waypoints m_waypoints;
    int m_startTick;
    bool m_started = false;
    std::vector<Entity*> m_units;  // the last element leaves next
};

// Places a unit on the map. Its route and start position must be set by then.
class ActionPlaceEntity : public IAction {
public:
    ActionPlaceEntity(int tick, Entity& unit) : IAction(tick), m_unit(unit) {}
    bool _execute() override;

private:
    Entity& m_unit;
};

}  // namespace qor
