#include "stage/pictures/bitmap_cache.h"

#include <fmt/format.h>

#include "base/amf/fields.h"
#include "base/files.h"

namespace qor {
namespace {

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

uint32_t wordAt(const uint8_t* bytes) {
    return uint32_t{bytes[0]} << 24 | uint32_t{bytes[1]} << 16 | uint32_t{bytes[2]} << 8 | bytes[3];
}

void readFrame(const amf::Bytes& bytes, std::vector<BitmapData>& frames) {
    const size_t pixels = bytes.size() / 4;
    const uint32_t width = pixels < 2 ? 0 : wordAt(bytes.data());
    if (width == 0 || width > BitmapData::LARGEST_EDGE || width >= pixels) throw DataError("a broken frame");
    const size_t height = (pixels - 1) / width;
    if (height > BitmapData::LARGEST_EDGE) throw DataError("a frame that is too high");
    frames.emplace_back(static_cast<int>(width), static_cast<int>(height)).setPixels(bytes.data() + 4);
}

std::shared_ptr<const RenderPrototype> readRender(amf::Input& in) {
    const std::string name = in.readText();
    const std::shared_ptr<StoredRender> stored = in.readObject<StoredRender>();
    if (stored->frames.empty()) throw DataError("no frames");
    std::vector<BitmapData> frames;
    frames.reserve(stored->frames.size());
    for (const auto& frame : stored->frames) readFrame(frame->bytes, frames);
    return makePrototype(name, frames);
}

}  // namespace

std::string bitmapCachePath(std::string_view name) {
    return fmt::format("{}/graphics/bitmapDataRender/{}", dataFolder(), name);
}

BitmapCacheReader::BitmapCacheReader(const std::string& name)
    : m_path(bitmapCachePath(name)),
      m_file(g_mapped_file_new(m_path.c_str(), false, nullptr), g_mapped_file_unref) {
    registerAlias();
    if (!m_file) throw DataError(m_path + " can't be read");
    m_bytes = {reinterpret_cast<const uint8_t*>(g_mapped_file_get_contents(m_file.get())),
               g_mapped_file_get_length(m_file.get())};
}

double BitmapCacheReader::progress() const {
    return static_cast<double>(m_position) / static_cast<double>(m_bytes.size());
}

std::shared_ptr<const RenderPrototype> BitmapCacheReader::step() {
    try {
        if (m_position > 0) return readPicture();
        m_left = amf::Input(m_bytes).readCount();
        m_position = 4;
        m_done = m_left == 0;
        return nullptr;
    } catch (const Error& error) {
        throw DataError(fmt::format("{} is broken at {}: {}", m_path, m_last, error.what()));
    }
}

std::shared_ptr<const RenderPrototype> BitmapCacheReader::readPicture() {
    amf::Input in(m_bytes.subspan(m_position));  // a new one: each limits what it reads
    auto render = readRender(in);
    m_last = "what follows " + render->_name;
    m_position = m_bytes.size() - in.left();
    m_done = --m_left == 0;
    return render;
}

void writeRender(amf::Output& out, std::string_view name, const std::vector<BitmapData>& frames) {
    registerAlias();
    StoredRender stored;
    stored.name = name;
    stored.size = {frames[0].width(), frames[0].height()};
    for (const BitmapData& frame : frames) {
        amf::Output bytes;
        bytes.writeInt(frame.width());
        BitmapData copy(frame);
        for (const uint32_t pixel : copy.lock()) bytes.writeUint(pixel);
        stored.frames.push_back(std::make_shared<amf::ByteArray>(bytes.take()));
    }
    out.writeText(name);
    out.writeObject(stored);
}

}  // namespace qor
