#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "display/bitmap_data.h"

namespace qor {

class MapDefinition;

// The ground of a map is split into vertical strips of this width. Their pictures have twice the resolution.
constexpr int GROUND_STRIP_WIDTH = 560;
// Returns the file of a strip, relative to dataFolder(). The build paints the strips of the game's own maps.
std::string groundFile(std::string_view mapFileName, int strip);

// Paints the ground of a map, which takes some seconds, and returns its strips. `palette` is a folder with
// textures and drawings, such as assets/ground/wasteland.
std::vector<std::shared_ptr<const BitmapData>> paintGround(const MapDefinition& map,
                                                           const std::string& palette);

}  // namespace qor
