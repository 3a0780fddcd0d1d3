/*
 * Reads and writes the tiles of a map with the bonuses on them, and finds out from those bonuses
 * whether a tile yields income.
 */
#include "world/map/grid_tile.h"

#include <algorithm>

#include "base/amf/fields.h"

namespace qor {

static constexpr int VERSION = 1;

void BonusPlacerPair::serialize(Fields& fields) {
    fields.required(bonus);
    fields(placement);
}

void GridTileDefinition::serialize(Fields& fields) {
    const int version = fields.version(VERSION);
    fields(airWaypoint, groundWaypoint, build);
    // The permission checks index these lists by player without a range test, so shorter lists are
    // rejected while reading.
    if (fields.reading() && (airWaypoint.size() < 2 || groundWaypoint.size() < 2 || build.size() < 2))
        throw DataError("a tile lacks the permissions of a start position");
    fields(content, position, walkable, buildBonuses);
    // Files before version 1 hold no build bits, so their tiles accept every combination.
    if (version >= 1)
        fields(buildBit);
    else
        buildBit = EVERY_BUILD_BIT;
}

bool GridTileDefinition::isHarvestPlant() const {
    return std::ranges::any_of(buildBonuses,
                               [](const auto& bonus) { return bonus->placement == PLAYER_INCOME; });
}

}  // namespace qor
