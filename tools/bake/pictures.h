#pragma once

#include <string>
#include <vector>

#include "base/amf/output.h"
#include "display/bitmap_data.h"
#include "tools/bake/source.h"

namespace qor::bake {

// Returns a word of the value, which names a drawing. Fails if there is no drawing with this name, followed
// by `ending`.
std::string drawingOf(const Value& value, size_t word, const std::string& ending = {});

struct Pictures {
    amf::Bytes file;
    // The pictures of the bases at double resolution, by file name.
    std::vector<std::pair<std::string, BitmapData>> bases;
};

// Draws the pictures of the battlefield that are listed in the file `list`.
Pictures makePictures(const std::string& list);

}  // namespace qor::bake
