#include "tools/battle/army.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>

#include "world/config/entity_factory.h"
#include "world/core/logical_world.h"
#include "world/map/map_logic.h"

namespace qor {
namespace {

constexpr int ORDER_TIME = 12;     // ticks until the world shows the effect of an order
constexpr double TOWER_RANGE = 5;  // cells

// Two waypoints of the route, as fractions of the distance between the bases: where the enemy's towers begin,
// and where all routes meet.
constexpr double FIRST_WAYPOINT = 0.55, SECOND_WAYPOINT = 0.87;

}  // namespace

std::vector<std::string> Army::think() {
    const double gold = m_player._getResources()._gold();
    m_budget += m_share * std::max(0.0, gold - m_lastGold);
    m_lastGold = gold;

    std::vector<std::string> orders;
    const BaseEntityFactory& kind = *m_player._getEntityFactoryByFactoryName(unit);
    const int price = kind._getProductionInfo().requiredGold;
    const int tick = m_player._getOwner()._getLogicalWorld()._getCurrentTick();
    if (tick % ORDER_TIME == 0 && m_budget >= price && kind._canBeOrdered() &&
        m_player._getLimiter()._canBuild(kind) && !m_player._getOwner().isMakingLike(kind)) {
        orders.push_back("produce " + unit);
        m_budget -= price;
    }
    if (tick % ORDER_TIME == 0 && isComplete()) {
        const auto gates = m_player._getPortals().size();
        const auto each = (m_player._getContainer(unit)->_count() + gates - 1) / gates;
        const std::string route = safestRoute();
        for (size_t gate = 0; gate < gates; ++gate)
            orders.push_back(fmt::format("send {} {} {}{}", gate, unit, each, route));
    }
    return orders;
}

bool Army::isComplete() const {
    const int slots = m_player._getEntityFactoryByFactoryName(unit)->_getProductionInfo().slotsPerEntity;
    return m_player._getContainer(unit)->_count() >= m_player._getLimiter()._getMaxUnits() / slots;
}

// Returns the waypoints of the least dangerous route, which crosses the enemy's towers along a row of the
// map.
std::string Army::safestRoute() const {
    MapLogic& map = m_player._getOwner()._getLogicalWorld()._getMapLogic();
    const Portal& gate = *m_player._getPortals().front();
    const GridPoint start = gate._getPortalDefinition().firstGridTile,
                    goal = gate._getFinishPlace().gridCoordinate;
    const auto cellAt = [&](double part, int row) {
        return GridPoint{start._x + static_cast<int>((goal._x - start._x) * part), row};
    };
    std::string route;
    double leastDanger = 0;
    for (int row = 0; row < map._getMapDefinition().dimensions->gridHeight; ++row) {
        const GridPoint entry = cellAt(FIRST_WAYPOINT, row), exit = cellAt(SECOND_WAYPOINT, row);
        if (!map._getMapObjectByPosition(entry)._isWalkable() ||
            !map._getMapObjectByPosition(exit)._isWalkable())
            continue;
        const double total = danger(entry, exit) + danger(exit, goal);
        if (!route.empty() && total >= leastDanger) continue;
        leastDanger = total;
        route = fmt::format(" via {} {} {} {}", entry._x, entry._y, exit._x, exit._y);
    }
    return route;
}

// Returns how many cells of a straight line are in the range of enemy towers. Each cell counts once for each
// tower.
double Army::danger(GridPoint from, GridPoint to) const {
    const double length = std::hypot(to._x - from._x, to._y - from._y);
    const int steps = std::max(std::abs(to._x - from._x), std::abs(to._y - from._y));
    int reached = 0;
    for (int step = 0; step < steps; ++step) {
        const double part = static_cast<double>(step) / steps;
        const double x = from._x + (to._x - from._x) * part, y = from._y + (to._y - from._y) * part;
        const auto reaches = [&](const Entity* tower) {
            const GridPoint cell = tower->_getGridTile()->position;
            return !tower->_getFireModules().empty() && std::hypot(cell._x - x, cell._y - y) < TOWER_RANGE;
        };
        const auto& towers = m_enemy._getOwner()._getTowers();
        reached += static_cast<int>(std::count_if(towers.begin(), towers.end(), reaches));
    }
    return steps == 0 ? 0 : reached * length / steps;
}

}  // namespace qor
