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

// For each type of unit: the name of its factory, and how many units of this type.
using UnitAmounts = std::vector<std::pair<std::string, int>>;

// Sends a group of units through a portal, the fastest first. A portal sends one group at a time.
class ActionPortalSend : public ActionAbstractGui {
public:
    // The constructor already takes the units out of the player's base, before the action runs.
    ActionPortalSend(int tick, Owner& owner, int portalId, const UnitAmounts& units, Waypoints waypoints,
                     std::string transactionId);

    bool _execute() override;

private:
    Portal& m_portal;
    Waypoints m_waypoints;
    int m_startTick;
    bool m_started = false;
    std::vector<Entity*> m_units;  // the last unit is sent next
};

// The unit's route and start position must be set before this action runs.
class ActionPlaceEntity : public IAction {
public:
    ActionPlaceEntity(int tick, Entity& unit) : IAction(tick), m_unit(unit) {}
    bool _execute() override;

private:
    Entity& m_unit;
};

}  // namespace qor
