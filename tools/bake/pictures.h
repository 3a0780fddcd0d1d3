#pragma once

#include <string>
#include <vector>

#include "base/amf/output.h"
#include "display/bitmap_data.h"
#include "tools/bake/source.h"

namespace qor::bake {

// Returns the name of a drawing, which is one word of the value. Fails if there is no drawing with this name
// and the ending.
std::string drawingOf(const Value& value, size_t word, const std::string& ending = {});

struct Pictures {
    amf::Bytes file;
    // The pictures of the bases at double resolution, by file name.
    std::vector<std::pair<std::string, BitmapData>> bases;
};

// Draws all pictures of the battlefield that a list names.
Pictures makePictures(const std::string& list);

}  // namespace qor::bake
