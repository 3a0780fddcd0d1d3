#pragma once

#include <map>

#include "campaign/maps.h"

namespace qor {

// The contents of map files by their path, MapVO::_urlMapDef.
using MapFiles = std::map<std::string, std::vector<uint8_t>>;

// Replaces the maps for multiplayer games. An empty list restores the game's own maps. A new map also
// replaces a practice level's map that has the same id.
void _setAllMaps(std::vector<std::shared_ptr<MapVO>> maps, MapFiles files = {});

// Returns a file that was passed to _setAllMaps(), or else one from the data folder. Throws DataError if the
// file doesn't exist.
std::vector<uint8_t> readMapFile(const std::string& urlMapDef);

}  // namespace qor
