#pragma once

#include <memory>
#include <string>

#include "tools/bake/source.h"
#include "world/map/map_definition.h"

namespace qor::bake {

// A battlefield from its text: settings, an empty line, and the grid.
struct MapSource {
    std::unique_ptr<MapDefinition> map;
    std::string palette = "wasteland";  // the character of its ground
};

MapSource makeMap(const std::string& file);

}  // namespace qor::bake
