#include "tools/battle/army.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>

#include "world/config/entity_factory.h"
#include "world/core/logical_world.h"
#include "world/map/map_logic.h"

namespace qor {
namespace {

constexpr int ORDER_TIME = 12;  // until an order shows
constexpr double REACH = 5;     // of a tower, in cells

// Parts of the way between the bases: where the enemy's towers begin, and where all ways grow together.
constexpr double ENTRY = 0.55, EXIT = 0.87;

}  // namespace

std::vector<std::string> Army::think() {
    const double gold = m_player._getResources()._gold();
    m_warChest += m_share * std::max(0.0, gold - m_lastGold);
    m_lastGold = gold;

    std::vector<std::string> orders;
    const BaseEntityFactory& kind = *m_player._getEntityFactoryByFactoryName(unit);
    const int price = kind._getProductionInfo().requiredGold;
    const int tick = m_player._getOwner()._getLogicalWorld()._getCurrentTick();
    if (tick % ORDER_TIME == 0 && m_warChest >= price && kind._canBeOrdered() &&
        m_player._getLimiter()._canBuild(kind) && !m_player._getOwner().isMakingLike(kind)) {
        orders.push_back("produce " + unit);
        m_warChest -= price;
    }
    if (tick % ORDER_TIME == 0 && isGathered()) {
        const auto gates = m_player._getPortals().size();
        const auto each = (m_player._getContainer(unit)->_count() + gates - 1) / gates;
        const std::string way = quietWay();
        for (size_t gate = 0; gate < gates; ++gate)
            orders.push_back(fmt::format("send {} {} {}{}", gate, unit, each, way));
    }
    return orders;
}

bool Army::isGathered() const {
    const int slots = m_player._getEntityFactoryByFactoryName(unit)->_getProductionInfo().slotsPerEntity;
    return m_player._getContainer(unit)->_count() >= m_player._getLimiter()._getMaxUnits() / slots;
}

// Along one row through the enemy's land.
std::string Army::quietWay() const {
    MapLogic& map = m_player._getOwner()._getLogicalWorld()._getMapLogic();
    const Portal& gate = *m_player._getPortals().front();
    const GridPoint start = gate._getPortalDefinition().firstGridTile,
                    goal = gate._getFinishPlace().gridCoordinate;
    const auto cellAt = [&](double part, int row) {
        return GridPoint{start._x + static_cast<int>((goal._x - start._x) * part), row};
    };
    std::string way;
    double least = 0;
    for (int row = 0; row < map._getMapDefinition().dimensions->gridHeight; ++row) {
        const GridPoint entry = cellAt(ENTRY, row), exit = cellAt(EXIT, row);
        if (!map._getMapObjectByPosition(entry)._isWalkable() ||
            !map._getMapObjectByPosition(exit)._isWalkable())
            continue;
        const double total = danger(entry, exit) + danger(exit, goal);
        if (!way.empty() && total >= least) continue;
        least = total;
        way = fmt::format(" via {} {} {} {}", entry._x, entry._y, exit._x, exit._y);
    }
    return way;
}

// The cells of a straight way that towers reach, each counted for every tower.
double Army::danger(GridPoint from, GridPoint to) const {
    const double length = std::hypot(to._x - from._x, to._y - from._y);
    const int steps = std::max(std::abs(to._x - from._x), std::abs(to._y - from._y));
    int reached = 0;
    for (int step = 0; step < steps; ++step) {
        const double part = static_cast<double>(step) / steps;
        const double x = from._x + (to._x - from._x) * part, y = from._y + (to._y - from._y) * part;
        const auto reaches = [&](const Entity* tower) {
            const GridPoint cell = tower->_getGridTile()->position;
            return !tower->_getFireModules().empty() && std::hypot(cell._x - x, cell._y - y) < REACH;
        };
        const auto& towers = m_enemy._getOwner()._getTowers();
        reached += static_cast<int>(std::count_if(towers.begin(), towers.end(), reaches));
    }
    return steps == 0 ? 0 : reached * length / steps;
}

}  // namespace qor
