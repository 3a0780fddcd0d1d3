#pragma once

#include "base/amf/output.h"
#include "stage/pictures/render_factory.h"

namespace qor {

// Returns the path of a bitmap cache. The build writes these files: first the position of each frame on its
// sheet, then the uncompressed pixels of all sheets in normal and in double resolution. They are
// memory-mapped, so only the pixels that are used get loaded.
std::string bitmapCachePath(std::string_view name);

// Returns the file with the picture of a base in one state, 1 to 5, and one player's colour, "1" to "5". The
// path is relative to dataFolder().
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
