#pragma once

#include <vector>

#include "world/map/map_logic.h"

namespace qor {

// Would a tower cut a side's way from its first portal to its finish? A known way answers for most cells. The
// question is asked between ticks by one peer alone: it must leave no trace in the battle.
class RouteCaching {
public:
    explicit RouteCaching(MapLogic& map);

    bool _isItBlocking(GridPoint cell, int mapPosition);

private:
    struct Ends {
        GridPoint start;
        GridPoint goal;
    };
    Ends endsOf(int mapPosition) const;
    std::vector<GridPoint> search(int mapPosition) const;

    MapLogic& m_map;
    std::vector<std::vector<GridPoint>> m_routes;  // by map position
};

}  // namespace qor
