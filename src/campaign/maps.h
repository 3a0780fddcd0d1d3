#pragma once

#include <climits>
#include <memory>
#include <string>
#include <vector>

#include "base/amf/fields.h"

namespace qor {

// Describes a map for the menus and the setup of a game. The battlefield itself is in the map's file.
struct MapVO : OrderedRecord {
    static constexpr const char* NO_ICON = "defaultIconRendered";
    // Values of `_mapRenderName`.
    static constexpr const char *GENERATE_MAP_CONST = "generateMap",
                                *GENERATE_MAP_FROM_MAP_OBJECTS = "_GENERATE_MAP_FROM_MAP_OBJECTS";

    void serialize(Fields& fields) override;

    int _id = 0;
    std::string _urlMapDef;  // path of the map's file
    std::string _title;
    std::string _description;
    // Names of the starting positions, in the order of the map's file.
    std::vector<std::string> _positions{"left", "right"};
    std::string _mapRenderIconId;
    // These fields are stored and sent, but not used.
    std::string _urlGraphics;
    std::string _graphicsDataAlias;
    bool _randomEnabled = false;
    std::string _mapRenderName;
};

// A random map, which is chosen when the countdown to the battle starts.
struct RandomMap : MapVO {
    static constexpr int ID = INT_MIN;
    RandomMap();
};

// These lists are in the order of the menus. The RandomMap comes last.
const std::vector<std::shared_ptr<MapVO>>& allMaps();
const std::vector<std::shared_ptr<MapVO>>& multiplayerMaps();
std::shared_ptr<MapVO> _getMapVOById(int id);  // null for an unknown id

}  // namespace qor
