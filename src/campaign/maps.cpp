/*
 * Builds the lists of maps that the menus offer and finds the contents of their files. A static
 * table becomes MapVO objects, and one shared Catalogue holds the full list, the multiplayer list
 * and the files that a caller supplied. The lookup functions read that catalogue, and
 * _setAllMaps() replaces it as a whole. References from allMaps() and multiplayerMaps() then show
 * the new lists, but iterators into the old ones are no longer valid.
 */
#include <algorithm>
#include <array>

#include "base/files.h"
#include "campaign/map_files.h"

namespace qor {

// Fields gets the members in this order, which differs from their order in the struct. Moving a
// declaration must not change this list.
void MapVO::serialize(Fields& fields) {
    fields(_id, _urlMapDef, _title, _description, _randomEnabled, _mapRenderName, _urlGraphics,
           _graphicsDataAlias, _mapRenderIconId, _positions);
}

// _urlMapDef stays empty, so this entry names no file for readMapFile().
RandomMap::RandomMap() {
    _id = ID;
    _title = "Random";
    _mapRenderName = GENERATE_MAP_CONST;
    _mapRenderIconId = NO_ICON;
}

namespace {

using Maps = std::vector<std::shared_ptr<MapVO>>;

Maps ownMaps() {
    constexpr const char* WRONG_PLACE = "Wrong place at the wrong time... ";
    static const struct {
        // Ids have gaps (there is no 8 or 12), so they can't serve as indexes into the list.
        int id;
        const char *title, *description, *file, *icon;
        const char *graphics = "", *alias = "", *background = "";  // for fields of MapVO that aren't used
    } ROWS[] = {
        {1, "Hill Arious", "Mountains with many a good place for those who defend.", "m_map_01_ZoziVirare",
         "M_map01", "multiplayer/m_map_01", "multiplayer.M_Map_01", "M_MAP_01_NAME"},
        {2, "Desert Dessert", "After years of warfare, sand and stones is all that have left here.",
         "m_map_02_DesertDessert", "M_map02", "multiplayer/m_map_02", "multiplayer.M_Map_02",
         "M_MAP_02_NAME"},
        {3, "Planinka", "Feel the grass. ", "s_map_01_Planinka", "M_map01", "singleplayer/s_map_01",
         "singleplayer.S_Map_01", "S_MAP_01_NAME"},
        {4, "Desert", WRONG_PLACE, "s_map_02_Desert", "M_map01", "singleplayer/s_map_02",
         "singleplayer.S_Map_02", "S_MAP_02_NAME"},
        {5, "Chocholna right", WRONG_PLACE, "s_map_03_chocholna_right", "M_map01",
         "singleplayer/s_map_03_chocholna_right", "singleplayer.S_Map_03_chocholna_right", "S_MAP_03_NAME"},
        {6, "Kojetin left", WRONG_PLACE, "s_map_04_kojetin_left", "M_map01",
         "singleplayer/s_map_04_kojetin_left", "singleplayer.S_Map_04_kojetin_left", "S_MAP_04_NAME"},
        {7, "Chocholna left", WRONG_PLACE, "s_map_05_chocholna_left", "M_map01",
         "singleplayer/s_map_05_chocholna_left", "singleplayer.S_Map_05_chocholna_left", "S_MAP_05_NAME"},
        {9, "Crossfire", "An old land that has seen many cruel fights.", "m_map_03_Crossfire",
         "M_map_03_Crossfire", "multiplayer/m_map_02", "multiplayer.M_Map_02",
         MapVO::GENERATE_MAP_FROM_MAP_OBJECTS},
        {10, "Roded", "Beautiful Slovak Nature", "m_map_00_Roded", "M_map02", "multiplayer/m_map_00",
         "multiplayer.M_Map_00", MapVO::GENERATE_MAP_CONST},
        {11, "Roded", "camp level2", "s_map_camp02", "M_map02", "multiplayer/m_map_00",
         "multiplayer.M_Map_00", MapVO::GENERATE_MAP_CONST},
        {13, "Rolling Stones", "Some rocks in the path. Roll them!", "m_map_05_RollingStones",
         "M_map_05_RollingStones", "multiplayer/m_map_02", "multiplayer.M_Map_02",
         MapVO::GENERATE_MAP_FROM_MAP_OBJECTS},
    };
    Maps maps;
    for (const auto& row : ROWS) {
        const auto map = std::make_shared<MapVO>();
        map->_id = row.id;
        map->_title = row.title;
        map->_description = row.description;
        // "s_map_02_Desert" becomes "maps/s_map_02_Desert.mapDef". This is a path below the data
        // folder and also the key under which readMapFile() searches the supplied files.
        map->_urlMapDef = std::string("maps/") + row.file + ".mapDef";
        map->_urlGraphics = std::string("graphics/maps/") + row.graphics;
        map->_graphicsDataAlias = std::string("config.maps.") + row.alias;
        map->_mapRenderName = row.background;
        map->_mapRenderIconId = std::string("MainMenu_ICON_") + row.icon;
        maps.push_back(map);
    }
    maps.push_back(std::make_shared<RandomMap>());
    return maps;
}

struct Catalogue {
    // With no maps from the caller, `multiplayer` starts empty and gets the five own maps picked
    // below. Otherwise it stays exactly the caller's list, and the own maps are added only to
    // `all`.
    explicit Catalogue(Maps others = {}, MapFiles theirs = {})
        : all(std::move(others)), multiplayer(all), files(std::move(theirs)) {
        const bool isOwn = all.empty();
        // The own maps go behind the caller's. If both have a map with id 3, _getMapVOById(3)
        // meets the caller's first.
        for (const auto& map : ownMaps()) {
            all.push_back(map);
            if (isOwn && std::ranges::count(std::array{1, 2, 9, 13, RandomMap::ID}, map->_id))
                multiplayer.push_back(map);
        }
    }

    // `all` must be declared before `multiplayer`, because members are initialized in this order
    // and the second is copied from the first.
    Maps all, multiplayer;
    MapFiles files;
};

// The local static is built at the first call, so it doesn't depend on the order in which globals
// are initialized.
Catalogue& catalogue() {
    static Catalogue maps;
    return maps;
}

}  // namespace

const Maps& allMaps() { return catalogue().all; }
const Maps& multiplayerMaps() { return catalogue().multiplayer; }

// The files are replaced together with the maps, so a call without files drops those of the call
// before.
void _setAllMaps(Maps maps, MapFiles files) { catalogue() = Catalogue(std::move(maps), std::move(files)); }

std::vector<uint8_t> readMapFile(const std::string& urlMapDef) {
    const auto file = catalogue().files.find(urlMapDef);
    return file == catalogue().files.end() ? readFile(dataFolder() + "/" + urlMapDef) : file->second;
}

std::shared_ptr<MapVO> _getMapVOById(int id) {
    for (const auto& map : allMaps())
        if (map->_id == id) return map;
    return nullptr;
}

}  // namespace qor
