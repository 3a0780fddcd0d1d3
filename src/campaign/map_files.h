#pragma once

#include <map>

#include "campaign/maps.h"

namespace qor {

using MapFiles = std::map<std::string, std::vector<uint8_t>>;  // contents of map files, by MapVO::_urlMapDef

// Replaces the maps that players can choose for multiplayer games. An empty list restores the game's own
// maps. A new map with the id of one of the game's own maps also replaces it in practice levels.
void _setAllMaps(std::vector<std::shared_ptr<MapVO>> maps, MapFiles files = {});

// Reads a map of _setAllMaps(), or of the game's data. Throws DataError if there is no such file.
std::vector<uint8_t> readMapFile(const std::string& urlMapDef);

}  // namespace qor
