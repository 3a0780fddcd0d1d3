#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "display/bitmap_data.h"

namespace qor {

class MapDefinition;

// The ground of a map is split into vertical strips of this width, in map pixels. Their pictures have double
// resolution.
constexpr int GROUND_STRIP_WIDTH = 560;
// Returns the path of the picture for one strip of a map's ground, relative to dataFolder(). Only the game's
// own maps have these files.
std::string groundFile(std::string_view mapFileName, int strip);

// Paints the ground of a map, and returns it as vertical strips from left to right. This takes some seconds.
// `palette`: a folder with textures and drawings.
std::vector<std::shared_ptr<const BitmapData>> paintGround(const MapDefinition& map,
                                                           const std::string& palette);

}  // namespace qor
