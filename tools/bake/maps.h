#pragma once

#include <memory>
#include <string>

#include "tools/bake/source.h"
#include "world/map/map_definition.h"

namespace qor::bake {

// A map that was read from a text file. The file has settings, an empty line, and the grid.
struct MapSource {
    std::unique_ptr<MapDefinition> map;
    std::string palette = "wasteland";  // the style of the ground pictures
};

MapSource makeMap(const std::string& file);

}  // namespace qor::bake
