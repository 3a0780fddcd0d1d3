#include "display/sheet.h"

#include <filesystem>
#include <fstream>

#include "base/errors.h"
#include "base/files.h"
#include "base/log.h"

namespace qor {
namespace {

constexpr Logger logger("display.Sheet");

// Returns the size at which the game shows a PNG file: half the width and height in the file. Reads only the
// file's header.
IntPoint sizeOfPng(const std::string& path) {
    constexpr int WIDTH_AT = 16;  // byte offset of the width in a PNG file
    unsigned char head[WIDTH_AT + 8] = {};
    std::ifstream(path, std::ios::binary).read(reinterpret_cast<char*>(head), sizeof head);
    const auto number = [&](int at) {
        return head[at] << 24 | head[at + 1] << 16 | head[at + 2] << 8 | head[at + 3];
    };
    const IntPoint size{number(WIDTH_AT), number(WIDTH_AT + 4)};
    if (std::string_view(reinterpret_cast<char*>(head + 1), 3) != "PNG" || size._x < 2 || size._y < 2)
        throw DataError(path + " isn't a valid PNG file");
    return {size._x / 2, size._y / 2};
}

// Returns the path of the half-size copy of an asset, which the build creates. Empty if `path` isn't an
// asset.
std::string halfPathOf(const std::string& path) {
    for (const std::string& folder : {assetsFolder(), dataFolder()})
        if (path.starts_with(folder)) return dataFolder() + "/half" + path.substr(folder.size());
    return {};
}

}  // namespace

Sheet::Sheet(std::shared_ptr<const BitmapData> pixels)
    : Sheet({pixels->width(), pixels->height()}, [pixels](int) { return pixels; }) {}

const BitmapData& Sheet::pixels() const {
    if (m_density == s_density) return *m_pixels;
    try {
        m_pixels = m_read(s_density);
    } catch (const DataError& error) {
        logger.error("{}", error.what());
        // A pink picture makes the error visible.
        m_pixels = std::make_shared<BitmapData>(width(), height(), 0xFFFF40C0);
    }
    m_density = s_density;
    return *m_pixels;
}

std::shared_ptr<const Sheet> readSheet(const std::string& path, IntPoint size) {
    return std::make_shared<const Sheet>(
        size._x > 0 ? size : sizeOfPng(path), [path](int density) -> std::shared_ptr<const BitmapData> {
            if (density > 1) return readPng(path);
            const std::string half = halfPathOf(path);
            return std::filesystem::exists(half) ? readPng(half) : halved(*readPng(path));
        });
}

std::shared_ptr<BitmapData> halved(const BitmapData& pixels) {
    const auto half = std::make_shared<BitmapData>(pixels.width() / 2, pixels.height() / 2);
    for (int y = 0; y < half->height(); ++y) {
        const uint32_t *above = pixels.row(2 * y), *below = pixels.row(2 * y + 1);
        uint32_t* const to = half->row(y);
        for (int x = 0; x < half->width(); ++x, above += 2, below += 2)
            to[x] = mean(above[0], above[1], below[0], below[1]);
    }
    half->markChanged();
    return half;
}

}  // namespace qor
