/*
 * Sends groups of units through portals along a common route. The constructor of the sending
 * action collects and sorts the units and reserves the portal's time; its runs then release one
 * unit each, spaced by the units' portal delays. Every release adds a separate action that puts
 * the unit into the world and shows it.
 */
#include "world/orders/sending.h"

#include <algorithm>

#include "base/number.h"
#include "world/config/entity_factory.h"
#include "world/core/battle_view.h"
#include "world/core/logical_world.h"
#include "world/core/player.h"

namespace qor {
namespace {

int portalDelay(const Entity& unit) { return unit._getParentFactory()._getProductionInfo().portalDelay; }

}  // namespace

Waypoints routeThrough(const Portal& portal, const std::vector<GridPoint>& cells) {
    Waypoints waypoints;
    const auto addWaypoint = [&](GridPoint cell) {
        waypoints.push_back(std::make_shared<WaypointBasic>(
            std::make_shared<WaypointTargetPoint>(_gridToScreenCenter(cell, MapConfig::TILE_WIDTH), cell)));
    };
    // The portal's first tile and the finish are added around the given cells, so two cells give a
    // route of four waypoints.
    addWaypoint(portal._getPortalDefinition().firstGridTile);
    std::for_each(cells.begin(), cells.end(), addWaypoint);
    const FinishPlace& finish = portal._getFinishPlace();
    waypoints.push_back(std::make_shared<WaypointBasic>(
        std::make_shared<WaypointTargetPoint>(finish.finishAnimPoint, finish.gridCoordinate), true));
    return waypoints;
}

ActionPortalSend::ActionPortalSend(int tick, Owner& owner, int portalId, const UnitAmounts& units,
                                   Waypoints waypoints, std::string transactionId)
    : ActionAbstractGui(tick, std::move(transactionId), owner),
      m_portal(*owner._getPlayer()._getPortals()[portalId]),
      m_waypoints(std::move(waypoints)) {
    for (const auto& [name, amount] : units) {
        // Amounts of zero or less are skipped before the container is looked up.
        if (amount <= 0) continue;
        UnitsContainer& waiting = *owner._getPlayer()._getContainer(name);
        for (int i = 0; i < amount; ++i) {
            Entity* unit = waiting._popUnit();
            // If fewer units are waiting than ordered, the group just gets those that are there.
            if (!unit) break;
            m_units.push_back(unit);
            owner._addPrereleaseUnit(*unit);
        }
    }
    // Sorted from slow to fast because _execute() takes units from the back. Speeds are compared
    // as integers, and units of equal speed leave in reverse order of collection.
    std::stable_sort(m_units.begin(), m_units.end(), [](const Entity* a, const Entity* b) {
        const auto speed = [](const Entity& unit) {
            return toInt32(unit._getMoveModule()->_getSpeedClass()._getRealCurrentSpeed());
        };
        return speed(*a) < speed(*b);
    });
    // If the order is for tick 500 but the portal is free from 620, the group starts at 620. With
    // delays of 20, 20 and 30 it reserves the portal until 690.
    m_startTick = std::max(tick, owner._getFirstTickForPortalSending(portalId));
    int finalTick = m_startTick;
    for (const Entity* unit : m_units) finalTick += portalDelay(*unit);
    // Registered during construction, so an order created later can already take this group into
    // account.
    owner._registerActionPortalSend(portalId, finalTick);
}

bool ActionPortalSend::_execute() {
    if (!m_started) {
        m_started = true;
        // The first run sends nothing and only moves the action to its start.
        m_tick = std::max(m_tick, m_startTick);
        return true;
    }
    if (!m_units.empty()) {
        Entity& unit = *m_units.back();
        m_units.pop_back();
        const PortalDefinition& gate = m_portal._getPortalDefinition();
        unit.setStartPosition(_getPointFromIntPoint(gate.position));
        unit._getMoveModule()->_getRouteClass()._setWaypoints(m_waypoints);
        world()._addAction(std::make_shared<ActionPlaceEntity>(m_tick, unit));
        // The delay belongs to the unit just sent, so it sets the gap before the next one.
        m_tick += portalDelay(unit);
    }
    // An empty group also gets past this line and gives up its registration.
    if (!m_units.empty()) return true;
    m_owner._unregisterPortalSend(m_portal._getId());
    return false;
}

bool ActionPlaceEntity::_execute() {
    m_unit._getWorld()._placeUnit(m_unit);
    m_unit._getWorld()._show(&IBattleView::_addGEntity, m_unit);
    return false;
}

}  // namespace qor
