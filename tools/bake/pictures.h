#pragma once

#include <string>
#include <vector>

#include "base/amf/output.h"
#include "display/bitmap_data.h"
#include "tools/bake/source.h"

namespace qor::bake {

// The word names a drawing. With that ending there must be one.
std::string drawingOf(const Value& value, size_t word, const std::string& ending = {});

struct Pictures {
    amf::Bytes file;
    // By file, with twice as many pixels each way.
    std::vector<std::pair<std::string, BitmapData>> headquarters;
};

// All pictures of the battlefield, from their list and its drawings.
Pictures makePictures(const std::string& list);

}  // namespace qor::bake
