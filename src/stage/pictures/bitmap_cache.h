#pragma once

#include "base/amf/output.h"
#include "stage/pictures/render_factory.h"

namespace qor {

// Returns the path of a bitmap cache: a file with many pictures, which the build creates. The file is
// memory-mapped, so only the pixels that are used get loaded.
std::string bitmapCachePath(std::string_view name);

// Returns the path of a base's picture, relative to dataFolder(). `color`: "1" to "5". `state`: 1 (undamaged)
// to 5 (destroyed).
std::string basePictureFile(std::string_view building, std::string_view color, int state);

// Throws DataError if the file is missing or invalid.
std::vector<std::shared_ptr<const RenderPrototype>> readBitmapCache(std::string_view name);

class BitmapCacheWriter {
public:
    // All frames have the same size. `highResFrames` are the same frames in double resolution.
    void add(const std::string& name, const std::vector<BitmapData>& frames,
             const std::vector<BitmapData>& highResFrames, Point origin = {});
    amf::Bytes file() const;

private:
    int m_count = 0;
    amf::Output m_header;
    std::vector<uint32_t> m_pixels, m_highResPixels;
};

}  // namespace qor
