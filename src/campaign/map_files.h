#pragma once

#include <map>

#include "campaign/maps.h"

namespace qor {

using MapFiles = std::map<std::string, std::vector<uint8_t>>;  // by `_urlMapDef`

// People meet on these maps instead, whose files aren't among the game's data; none: on its own again. A
// level is fought on the one that bears its map's id, if any does.
void _setAllMaps(std::vector<std::shared_ptr<MapVO>> maps, MapFiles files = {});

std::vector<uint8_t> readMapFile(const std::string& urlMapDef);

}  // namespace qor
