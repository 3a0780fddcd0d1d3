#pragma once

#include <climits>
#include <memory>
#include <string>
#include <vector>

#include "base/amf/fields.h"

namespace qor {

// A battlefield as the menus and a game's set-up know it.
struct MapVO : OrderedRecord {
    static constexpr const char* NO_ICON = "defaultIconRendered";
    // Backgrounds that are no stored pictures: made from the tiles, or from the objects on the map.
    static constexpr const char *GENERATE_MAP_CONST = "generateMap",
                                *GENERATE_MAP_FROM_MAP_OBJECTS = "_GENERATE_MAP_FROM_MAP_OBJECTS";

    void own(Fields& fields) override;

    int _id = 0;
    std::string _urlMapDef;
    std::string _title;
    std::string _description;
    std::vector<std::string> _positions{"left", "right"};  // named like the map's own, in their order
    std::string _mapRenderIconId;
    // Travels with the map, but nothing here reads it: the ground is made from the map itself.
    std::string _urlGraphics;
    std::string _graphicsDataAlias;
    bool _randomEnabled = false;
    std::string _mapRenderName;
};

// Stands for one that is drawn when the game begins.
struct RandomMap : MapVO {
    static constexpr int ID = INT_MIN;
    RandomMap();
};

// In the order in which the menus show them; the random one comes last.
const std::vector<std::shared_ptr<MapVO>>& allMaps();
const std::vector<std::shared_ptr<MapVO>>& multiplayerMaps();  // likewise: those on which people meet
std::shared_ptr<MapVO> _getMapVOById(int id);                  // none for an unknown one

}  // namespace qor
