#pragma once

#include <functional>

#include "base/amf/output.h"
#include "stage/pictures/render_factory.h"

namespace qor {

// Files of pictures, made during the build: a count, then name and frames of each.
std::string bitmapCachePath(std::string_view name);

// Hands over one picture after another. Throws DataError when the file is missing or broken; what came before
// is sound.
void readBitmapCache(const std::string& name,
                     const std::function<void(std::shared_ptr<const RenderPrototype>)>& take);

// One picture for such a file; all frames have the same size.
void writeRender(amf::Output& out, std::string_view name, const std::vector<BitmapData>& frames);

}  // namespace qor
