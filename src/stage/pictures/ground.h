#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "display/bitmap_data.h"

namespace qor {

class MapDefinition;

// The ground of a map lies in upright strips of this width, with twice as many pixels each way as they cover.
constexpr int GROUND_STRIP = 560;
// That of the game's own maps is painted during the build.
std::string groundFile(std::string_view mapFileName, int strip);

// Painted from the map's grid with the drawings of a palette, which is a folder. It takes some seconds.
std::vector<std::shared_ptr<const BitmapData>> paintGround(const MapDefinition& map,
                                                           const std::string& palette);

}  // namespace qor
