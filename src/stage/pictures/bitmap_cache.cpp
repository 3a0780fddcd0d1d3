#include "stage/pictures/bitmap_cache.h"

#include <fmt/format.h>

#include <cmath>

#include "base/amf/fields.h"
#include "base/files.h"

namespace qor {
namespace {

constexpr int LARGEST_SHEET_WIDTH = 2048;

// A picture as the file holds it: each frame is its width, then ARGB row by row.
struct StoredRender : amf::Record {
    void write(amf::Output& out) const override {
        out.writeInt(static_cast<int>(frames.size()));
        for (const auto& frame : frames) out.writeValue(frame);
        out.writeObject(std::make_shared<amf::IntPointRecord>(size));
        out.writeText(name);
    }
    void read(amf::Input& in) override {
        frames = in.readList([&] { return in.readObject<amf::ByteArray>(); });
        size = in.readObject<amf::IntPointRecord>()->point;
        name = in.readText();
    }

    std::vector<std::shared_ptr<amf::ByteArray>> frames;
    IntPoint size;
    std::string name;
};

void registerAlias() {
    amf::aliases().add<StoredRender>("com.zarvin.qor.renderManager.RenderPrototype", "RenderPrototype");
}

struct StoredFrame {
    explicit StoredFrame(const amf::Bytes& bytes) : data(bytes.data() + 4) {
        const uint32_t pixels = static_cast<uint32_t>(bytes.size() / 4);
        if (pixels < 2) throw DataError("a frame without pixels");
        const uint32_t first = word(-1);
        if (first == 0 || first > BitmapData::LARGEST_EDGE || first > pixels - 1)
            throw DataError("a frame with broken rows");
        width = static_cast<int>(first);
        height = static_cast<int>((pixels - 1) / first);
        if (height > BitmapData::LARGEST_EDGE) throw DataError("a frame of too many rows");
    }

    uint32_t word(int index) const {
        const uint8_t* at = data + static_cast<ptrdiff_t>(index) * 4;
        return uint32_t{at[0]} << 24 | uint32_t{at[1]} << 16 | uint32_t{at[2]} << 8 | at[3];
    }
    bool seen(int x, int y) const { return data[(static_cast<size_t>(y) * width + x) * 4] != 0; }

    // The part in which there is something.
    PixelRect content() const {
        PixelRect area{width, height, 0, 0};
        for (int y = 0; y < height; ++y) {
            int left = 0, right = width;
            while (left < width && !seen(left, y)) ++left;
            if (left == width) continue;
            while (!seen(right - 1, y)) --right;
            area = {std::min(area.left, left), std::min(area.top, y), std::max(area.right, right), y + 1};
        }
        return area.empty() ? PixelRect{} : area;
    }

    const uint8_t* data;
    int width, height;
};

// Puts the frames side by side, in rows.
RenderPrototype makePrototype(const StoredRender& stored) {
    if (stored.frames.empty()) throw DataError("a picture without frames");
    RenderPrototype made{stored.name, stored.size, {}, nullptr};
    std::vector<StoredFrame> frames;
    std::vector<PixelRect> contents;
    int widest = 1;
    double area = 0;
    for (const auto& bytes : stored.frames) {
        frames.emplace_back(bytes->bytes);
        contents.push_back(frames.back().content());
        widest = std::max(widest, contents.back().width());
        area += static_cast<double>(contents.back().width()) * contents.back().height();
    }
    const int wanted =
        std::clamp(static_cast<int>(std::sqrt(area) * 1.2), widest, std::max(widest, LARGEST_SHEET_WIDTH));
    int x = 0, y = 0, rowHeight = 0, sheetWidth = 1;
    for (const PixelRect& content : contents) {
        if (x + content.width() > wanted) {
            x = 0;
            y += rowHeight;
            rowHeight = 0;
        }
        made._frames.push_back(
            {{x, y, x + content.width(), y + content.height()}, {content.left, content.top}});
        x += content.width();
        sheetWidth = std::max(sheetWidth, x);
        rowHeight = std::max(rowHeight, content.height());
    }
    const int sheetHeight = std::max(1, y + rowHeight);
    if (sheetHeight > BitmapData::LARGEST_EDGE) throw DataError("a picture with too many frames");

    const auto sheet = std::make_shared<BitmapData>(sheetWidth, sheetHeight);
    const std::span<uint32_t> pixels = sheet->lock();
    for (size_t i = 0; i < frames.size(); ++i) {
        const PixelRect& from = contents[i];
        const PixelRect& to = made._frames[i].part;
        for (int row = 0; row < from.height(); ++row)
            for (int column = 0; column < from.width(); ++column)
                pixels[static_cast<size_t>(to.top + row) * sheetWidth + to.left + column] =
                    frames[i].word((from.top + row) * frames[i].width + from.left + column);
    }
    sheet->unlock();
    made.sheet = sheet;
    return made;
}

}  // namespace

std::string bitmapCachePath(std::string_view name) {
    return fmt::format("{}/graphics/bitmapDataRender/{}", dataFolder(), name);
}

void readBitmapCache(const std::string& name, const std::function<void(RenderPrototype)>& take) {
    registerAlias();
    const std::string path = bitmapCachePath(name);
    const std::vector<uint8_t> bytes = readFile(path);
    std::string key;
    try {
        std::span<const uint8_t> rest = bytes;
        int count = amf::Input(rest).readInt();
        if (count < 0) throw DataError("less than no pictures");
        for (rest = rest.subspan(4); count > 0; --count) {
            amf::Input in(rest);  // a new one: each limits what it reads
            key = in.readText();
            RenderPrototype made = makePrototype(*in.readObject<StoredRender>());
            made._name = key;
            take(std::move(made));
            rest = rest.last(in.left());
        }
    } catch (const DataError& error) {
        throw DataError(fmt::format("{} is broken at '{}': {}", path, key, error.what()));
    }
}

void writeRender(amf::Output& out, const std::string& name, const std::vector<BitmapData>& frames) {
    registerAlias();
    StoredRender stored;
    stored.name = name;
    stored.size = {frames[0].width(), frames[0].height()};
    for (const BitmapData& frame : frames) {
        amf::Output bytes;
        bytes.writeInt(frame.width());
        for (int y = 0; y < frame.height(); ++y)
            for (int x = 0; x < frame.width(); ++x) bytes.writeUint(frame.pixel(x, y));
        stored.frames.push_back(std::make_shared<amf::ByteArray>(bytes.take()));
    }
    out.writeText(name);
    out.writeObject(stored);
}

}  // namespace qor
