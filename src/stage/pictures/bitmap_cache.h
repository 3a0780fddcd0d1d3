#pragma once

#include "base/amf/output.h"
#include "stage/pictures/render_factory.h"

namespace qor {

// Files of pictures, made during the build: where the frames lie on each sheet, then the pixels of all sheets
// as they are drawn, in both densities. The system reads what is looked at.
std::string bitmapCachePath(std::string_view name);

// Each state of a headquarters, from 1 on, in each player's colour has a file of its own.
std::string headquartersFile(std::string_view building, std::string_view color, int state);

// Throws DataError when the file is missing or broken.
std::vector<std::shared_ptr<const RenderPrototype>> readBitmapCache(std::string_view name);

class BitmapCacheWriter {
public:
    // All frames have the same size; the fine ones have twice as many pixels each way.
    void add(const std::string& name, const std::vector<BitmapData>& frames,
             const std::vector<BitmapData>& fineFrames, Point origin = {});
    amf::Bytes file() const;

private:
    int m_count = 0;
    amf::Output m_places;
    std::vector<uint32_t> m_pixels, m_finePixels;
};

}  // namespace qor
