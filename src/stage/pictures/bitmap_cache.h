#pragma once

#include <glib.h>

#include "base/amf/output.h"
#include "stage/pictures/render_factory.h"

namespace qor {

// Files of pictures, made during the build: a count, then name and frames of each.
std::string bitmapCachePath(std::string_view name);

// Reads such a file in steps of a few milliseconds. Throws DataError when it is missing or broken; what came
// before is sound.
class BitmapCacheReader {
public:
    explicit BitmapCacheReader(const std::string& name);

    std::shared_ptr<const RenderPrototype> step();  // the next picture, but not in every step
    bool done() const { return m_done; }
    double progress() const;  // from 0 to 1

private:
    std::shared_ptr<const RenderPrototype> readPicture();

    std::string m_path;
    std::unique_ptr<GMappedFile, decltype(&g_mapped_file_unref)> m_file;
    std::span<const uint8_t> m_bytes;  // of the file
    size_t m_position = 0;
    int m_left = 0;  // pictures
    bool m_done = false;
    std::string m_last = "the beginning";
};

// One picture for such a file; all frames have the same size.
void writeRender(amf::Output& out, std::string_view name, const std::vector<BitmapData>& frames);

}  // namespace qor
