#pragma once

#include <string>
#include <vector>

#include "base/amf/output.h"
#include "display/bitmap_data.h"

namespace qor::bake {

struct Pictures {
    amf::Bytes file;
    // By file, with twice as many pixels each way.
    std::vector<std::pair<std::string, BitmapData>> headquarters;
};

// All pictures of the battlefield, from their list and its drawings.
Pictures makePictures(const std::string& list);

}  // namespace qor::bake
