#pragma once

#include <string>
#include <vector>

#include "base/amf/output.h"
#include "display/bitmap_data.h"

namespace qor::bake {

struct Pictures {
    amf::Bytes file;
    std::vector<std::pair<std::string, BitmapData>>
        headquarters;                 // by file, with twice as many pixels each way
    std::vector<std::string> faults;  // drawings that are missing or have another number of frames
};

// All pictures of the battlefield from their list and its drawings. What isn't drawn yet is a box of the
// right size.
Pictures makePictures(const std::string& list);

}  // namespace qor::bake
