/*
 * Writes many pictures into one file and reads them back through a memory mapping. The file starts
 * with three integers (the index of the first pixel, the number of normal pixels, the number of
 * pictures), followed by the picture headers, zero padding, all normal sheets and then all double
 * resolution sheets. Positions count 32-bit words. BitmapCacheWriter and readBitmapCache must
 * agree on this layout, so change them together and rebuild the files.
 */
#include "stage/pictures/bitmap_cache.h"

#include <fmt/format.h>
#include <glib.h>

#include "base/amf/input.h"
#include "base/files.h"

namespace qor {
namespace {

using Pixels = std::shared_ptr<uint32_t[]>;

// The returned pointer owns the mapping, which ends with its last copy. The mapping isn't
// writable, so nothing may write through the pointer. `count` is in whole words: 4103 bytes give
// 1025.
Pixels mapFile(const std::string& path, size_t& count) {
    GMappedFile* const file = g_mapped_file_new(path.c_str(), false, nullptr);
    if (!file) throw DataError(path + " can't be read");
    count = g_mapped_file_get_length(file) / sizeof(uint32_t);
    return {reinterpret_cast<uint32_t*>(g_mapped_file_get_contents(file)),
            [file](uint32_t*) { g_mapped_file_unref(file); }};
}

// Also limits coordinates and offsets, not just edges.
int readLength(amf::Input& in) {
    const int length = in.readCount();
    if (length > BitmapData::MAX_EDGE) throw DataError("a picture is too large");
    return length;
}

RenderPrototype readHeader(amf::Input& in, PixelRect& sheet) {
    RenderPrototype render;
    render._name = in.readText();
    render._sizeOfRender = {readLength(in), 0};
    render._sizeOfRender._y = readLength(in);
    // The file stores twice the origin, so that halves survive as integers: 12.5 is written as 25.
    render.origin.x = readLength(in) / 2.0;
    render.origin.y = readLength(in) / 2.0;
    sheet = {0, 0, readLength(in), 0};
    sheet.bottom = readLength(in);
    render._frames = in.readList([&] {
        RenderPrototype::Frame frame;
        for (int* const value : {&frame.sheetArea.left, &frame.sheetArea.top, &frame.sheetArea.right,
                                 &frame.sheetArea.bottom, &frame.offset._x, &frame.offset._y})
            *value = readLength(in);
        // The intersection equals the frame only if the frame lies inside: in a sheet 100 wide, a
        // right edge of 120 would be cut to 100.
        if (!((frame.sheetArea & sheet) == frame.sheetArea))
            throw DataError("a frame lies outside its sheet");
        return frame;
    });
    if (render._frames.empty() || sheet.empty()) throw DataError("a picture has no frames");
    return render;
}

}  // namespace

std::string bitmapCachePath(std::string_view name) {
    return fmt::format("{}/graphics/bitmapDataRender/{}", dataFolder(), name);
}

std::string basePictureFile(std::string_view building, std::string_view color, int state) {
    return fmt::format("graphics/bases/{}{}/{}.png", building, color, state);
}

std::vector<std::shared_ptr<const RenderPrototype>> readBitmapCache(std::string_view name) {
    const std::string path = bitmapCachePath(name);
    size_t count = 0;
    const Pixels file = mapFile(path, count);
    std::vector<std::shared_ptr<const RenderPrototype>> all;
    try {
        amf::Input in({reinterpret_cast<const uint8_t*>(file.get()), count * sizeof(uint32_t)});
        // The reads must stay in this order. With 100 and 5000 in the file, the normal pixels
        // start at word 100 and the double resolution ones at 5100.
        const size_t begin = in.readCount(), highResBegin = begin + in.readCount();
        size_t at = 0;
        for (int left = in.readCount(); left > 0; --left) {
            PixelRect sheet;
            RenderPrototype render = readHeader(in, sheet);
            const size_t area = size_t{1} * sheet.width() * sheet.height();
            // Checking the later block is enough, since the normal pixels lie before it. In the
            // example, a first sheet of 100 x 50 needs 5100 + 4 * 5000 = 25100 words.
            if (highResBegin + 4 * (at + area) > count) throw DataError("pixels are missing");
            render.sheet = std::make_shared<Sheet>(
                IntPoint{sheet.width(), sheet.height()},
                [=, width = sheet.width(), height = sheet.height()](int density) {
                    // Sheets of double resolution have four times the pixels, hence 4 * at. The
                    // bitmap shares ownership of the whole mapping through `file`, though it
                    // points into its middle.
                    uint32_t* const from = &file[density > 1 ? highResBegin + 4 * at : begin + at];
                    return std::make_shared<BitmapData>(width * density, height * density,
                                                        Pixels(file, from));
                });
            // The function above holds its own copy of `at`, so this doesn't move earlier
            // pictures.
            at += area;
            all.push_back(std::make_shared<RenderPrototype>(std::move(render)));
        }
    } catch (const Error& error) {
        throw DataError(fmt::format("{} is invalid after {} pictures: {}", path, all.size(), error.what()));
    }
    return all;
}

// Appends to the header and both pixel lists in the same order, because the reader finds a sheet
// by adding up the areas before it.
void BitmapCacheWriter::add(const std::string& name, const std::vector<BitmapData>& frames,
                            const std::vector<BitmapData>& highResFrames, Point origin) {
    const std::shared_ptr<const RenderPrototype> render = makePrototype(name, frames);
    const BitmapData& sheet = render->sheet->pixels();
    ++m_count;
    m_header.writeText(name);
    for (const int value : {render->_sizeOfRender._x, render->_sizeOfRender._y, toInt32(2 * origin.x),
                            toInt32(2 * origin.y), sheet.width(), sheet.height(), render->totalFrames()})
        m_header.writeInt(value);
    for (const auto& [sheetArea, offset] : render->_frames)
        for (const int value :
             {sheetArea.left, sheetArea.top, sheetArea.right, sheetArea.bottom, offset._x, offset._y})
            m_header.writeInt(value);
    const auto append = [](std::vector<uint32_t>& to, const BitmapData& pixels) {
        to.insert(to.end(), pixels.row(0), pixels.row(pixels.height()));
    };
    append(m_pixels, sheet);
    // Uses the layout of the normal sheet, so the frame rectangles are stored once and serve both
    // resolutions.
    append(m_highResPixels, *packFrames(*render, {sheet.width(), sheet.height()}, highResFrames));
}

amf::Bytes BitmapCacheWriter::file() const {
    constexpr size_t HEAD = 3 * sizeof(int32_t);
    // Rounds up to whole words, as the reader addresses pixels by word: a header of 41 bytes gives
    // (12 + 41 + 3) / 4 = 14 words, of which the last 3 bytes are padding.
    const size_t begin = (HEAD + m_header.bytes().size() + sizeof(uint32_t) - 1) / sizeof(uint32_t);
    amf::Output out;
    out.writeInt(static_cast<int>(begin));
    out.writeInt(static_cast<int>(m_pixels.size()));
    out.writeInt(m_count);
    out.writeRaw(m_header.bytes().data(), m_header.bytes().size());
    while (out.bytes().size() < begin * sizeof(uint32_t)) out.writeByte(0);
    for (const auto* pixels : {&m_pixels, &m_highResPixels})
        out.writeRaw(reinterpret_cast<const uint8_t*>(pixels->data()), pixels->size() * sizeof(uint32_t));
    return out.take();
}

}  // namespace qor
