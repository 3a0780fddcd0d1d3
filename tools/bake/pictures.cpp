#include "tools/bake/pictures.h"

#include <fmt/format.h>

#include <sstream>

#include "base/colors.h"
#include "base/files.h"
#include "display/symbol.h"
#include "stage/pictures/bitmap_cache.h"
#include "tools/bake/source.h"

namespace qor::bake {
namespace {

class PictureMaker {
public:
    void read(const Value& line) {
        if (line.words().empty()) return;
        const std::string &name = line.word(0), &kind = line.word(4), &drawing = line.word(5);
        m_size = {line.number(1, 1, 1000), line.number(2, 1, 1000)};
        m_frames = line.number(3, 1, 1000);
        if (kind == "drawing")
            add(name, {{drawing}});
        else if (kind == "shadow")
            add(name, {{drawing, SHADOW_LAND}});
        else if (kind == "high_shadow")
            add(name, {{drawing, SHADOW_AIR}});
        else if (kind == "colored")
            for (const std::string_view color : ColorDefinition::_getAllColors())
                add(name + std::string(color),
                    {{drawing},
                     {line.word(6), FilterMetod::_getColor(ColorDefinition::_getColor(color)),
                      Blend::multiply}});
        else if (kind == "headquarters")
            for (const std::string_view color : ColorDefinition::_getAllColors())
                addHeadquarters(name, color, line);
        else
            line.place().refuse("a picture can't be made by '" + kind + "'");
    }

    Pictures make() { return {m_pictures.file(), std::move(m_headquarters), std::move(m_faults)}; }

private:
    void add(const std::string& name, const std::vector<RenderParameter>& layers) {
        const bool drawn = isDrawn(name, layers);
        const auto frames = [&](int density) {
            Sheet::setDensity(density);
            return drawn ? drawFrames(layers, m_size, m_frames) : boxes();
        };
        const std::vector<BitmapData> fine = frames(2);
        m_pictures.add(name, frames(1), fine);
    }

    void addHeadquarters(const std::string& name, std::string_view color, const Value& line) {
        const uint32_t rgb = ColorDefinition::_getColor(color);
        const std::string &panels = line.word(6), &blend = line.word(7);
        std::vector<RenderParameter> layers{{line.word(5)}};
        if (blend == "overlay") {
            layers.push_back({panels});
            layers.push_back({panels, FilterMetod::_getColorAG(rgb), Blend::overlay});
        } else if (blend == "multiply") {
            layers.push_back({panels, FilterMetod::_getColor(rgb), Blend::multiply});
        } else {
            line.place().refuse("panels can't be laid over a building by '" + blend + "'");
        }
        Sheet::setDensity(2);
        if (!isDrawn(name, layers)) return;
        std::vector<BitmapData> states = drawFrames(layers, m_size, m_frames);
        for (int i = 0; i < m_frames; ++i)
            m_headquarters.emplace_back(headquartersFile(name, color, i + 1), std::move(states[i]));
    }

    bool isDrawn(const std::string& name, const std::vector<RenderParameter>& layers) {
        for (const RenderParameter& layer : layers)
            if (!hasSymbol(layer.symbol)) {
                m_faults.push_back(fmt::format("{}: there is no drawing {}", name, layer.symbol));
                return false;
            }
        if (const int frames = symbol(layers[0].symbol)->frames(); frames != m_frames)
            m_faults.push_back(
                fmt::format("{}: {} has {} frames in place of {}", name, layers[0].symbol, frames, m_frames));
        return true;
    }

    // A bar in the box grows with the frames.
    std::vector<BitmapData> boxes() const {
        std::vector<BitmapData> frames;
        frames.reserve(m_frames);
        for (int i = 1; i <= m_frames; ++i) {
            const int width = m_size._x * Sheet::density(), height = m_size._y * Sheet::density();
            BitmapData& frame = frames.emplace_back(width, height, 0x80FF40C0);
            frame.fill({0, 0, width * i / m_frames, 2 * Sheet::density()}, 0xFFFFFFFF);
        }
        return frames;
    }

    IntPoint m_size;
    int m_frames = 0;
    BitmapCacheWriter m_pictures;
    decltype(Pictures::headquarters) m_headquarters;
    std::vector<std::string> m_faults;
};

}  // namespace

Pictures makePictures(const std::string& list) {
    PictureMaker maker;
    Place place{list, 0};
    std::istringstream lines(readTextFile(list));
    for (std::string line; std::getline(lines, line);) {
        ++place.line;
        if (!line.starts_with('#')) maker.read(Value(line, place));
    }
    return maker.make();
}

}  // namespace qor::bake
