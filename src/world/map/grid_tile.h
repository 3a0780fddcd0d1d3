#pragma once

#include <memory>
#include <string>
#include <vector>

#include "base/point.h"
#include "world/core/bonus.h"

namespace qor {

inline const char* const PLAYER_INCOME = "player_income";

// A bonus that a tile gives to the tower built on it.
struct BonusPlacerPair : OrderedRecord {
    BonusPlacerPair() = default;
    BonusPlacerPair(std::string onWhat, int amount)
        : placement(std::move(onWhat)), bonus(new Bonus(amount, false)) {}

    void serialize(Fields& fields) override;

    std::string placement;  // what the bonus changes: "max_range", "min_range" or PLAYER_INCOME
    std::shared_ptr<Bonus> bonus;
};

class GridTileDefinition : public OrderedRecord {
public:
    static constexpr uint32_t EVERY_BUILD_BIT = 0xFFFFFFFF;

    void serialize(Fields& fields) override;

    bool _canBuild(int player, uint32_t bits) const {
        return !m_occupied && build[player] && _canBeBuildByBits(bits);
    }
    bool _canBeBuildByBits(uint32_t bits) const { return !outOfMap && (bits & buildBit) == bits; }
    bool _canBeGroundWaypointPlaced(int player) const { return !outOfMap && groundWaypoint[player]; }
    bool _canBeAirWaypointPlaced(int player) const { return !outOfMap && airWaypoint[player]; }
    bool _isWalkable() const { return walkable && !m_occupied; }
    bool _getDefaultWalkable() const { return walkable; }
    bool _isUsedByBuilding() const { return m_occupied; }
    bool isHarvestPlant() const;  // whether a mine on this tile earns gold

    void _ocupate() { m_occupied = true; }
    void _freed() { m_occupied = false; }

    // Stored in the map file. `build`, `groundWaypoint` and `airWaypoint` contain a permission for the player
    // at each start position.
    GridPoint position;
    bool walkable = true;
    std::vector<bool> build{true, true};
    std::vector<bool> groundWaypoint{true, true};
    std::vector<bool> airWaypoint{true, true};
    uint32_t buildBit = EVERY_BUILD_BIT;
    std::vector<std::shared_ptr<BonusPlacerPair>> buildBonuses;
    int content = 0;
    bool outOfMap = false;  // set only in the tile that represents all cells outside the grid

private:
    bool m_occupied = false;
};

}  // namespace qor
