#pragma once

#include <string>

#include "base/amf/output.h"
#include "tools/bake/maps.h"

namespace qor::bake {

// The pictures of a battlefield's ground and of its minimap, painted from its grid with the drawings of its
// palette (a folder of `drawings`).
amf::Bytes makeGround(const MapSource& source, const std::string& drawings);

}  // namespace qor::bake
