#pragma once

#include <string>

#include "display/bitmap_data.h"
#include "tools/bake/maps.h"

namespace qor::bake {

// The ground of a battlefield, painted from its grid with the drawings of its palette (a folder of
// `drawings`). It has twice as many pixels each way as the map.
BitmapData makeGround(const MapSource& source, const std::string& drawings);

}  // namespace qor::bake
