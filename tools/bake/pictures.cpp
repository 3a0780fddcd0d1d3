/*
 * Draws the pictures that a list names, one line at a time. For each line, PictureMaker measures
 * the drawing and keeps its frame count, size and origin in fields, which draw() then uses for all
 * layers of that line. Most kinds are rendered at densities 1 and 2 and collected in one cache
 * file, while bases become separate pictures. Both results leave the maker together at the end.
 */
#include "tools/bake/pictures.h"

#include <sstream>

#include "base/colors.h"
#include "base/files.h"
#include "display/symbol.h"
#include "stage/pictures/bitmap_cache.h"

namespace qor::bake {
namespace {

class PictureMaker {
public:
    void read(const Value& line) {
        if (line.words().empty()) return;
        const std::string &name = line.word(0), &kind = line.word(1), &drawing = drawingOf(line, 2);
        // The density is shared by all sheets, and a base on the line before leaves it at 2, so it
        // is reset before measuring.
        Sheet::setDensity(1);
        const Own<Clip> drawn = makeSymbol(drawing);
        m_frames = drawn->frameCount();
        m_size = {roundHalfUp(drawn->width()), roundHalfUp(drawn->height())};
        // The origin is how far the drawing reaches to the left of and above its zero point.
        // Bounds starting at x = -12 give 12; bounds starting at x = 5 give 0.
        m_origin = {std::max(0.0, -drawn->bounds().x), std::max(0.0, -drawn->bounds().y)};
        if (kind == "drawing") {
            // An optional width and height can only make the picture smaller than the drawing, and
            // must be given together.
            if (line.words().size() > 3)
                m_size = {line.number(3, 1, m_size._x), line.number(4, 1, m_size._y)};
            add(name, {{drawing}});
        } else if (kind == "shadow") {
            add(name, {{drawing, SHADOW_LAND}});
        } else if (kind == "air_shadow") {
            // The offset changes only the stored origin, not the pixels: an origin of (12, 30)
            // becomes (22, 10).
            add(name, {{drawing, SHADOW_AIR}}, {10, -20});
        } else if (kind == "colored") {
            // One line yields a picture for each color, with the color's name appended to its own.
            // The second drawing is tinted and multiplied onto the first.
            for (const std::string_view color : ColorDefinition::_getAllColors())
                add(name + std::string(color),
                    {{drawing},
                     {drawingOf(line, 3), FilterMetod::_getColor(ColorDefinition::_getColor(color)),
                      Blend::multiply}});
        } else if (kind == "base") {
            for (const std::string_view color : ColorDefinition::_getAllColors()) addBase(name, color, line);
        } else {
            line.location().fail("unknown kind of picture '" + kind + "'");
        }
    }

    // Moves the bases out, so it may be called only once, after the last line.
    Pictures make() { return {m_pictures.file(), std::move(m_bases)}; }

private:
    std::vector<BitmapData> draw(const std::vector<RenderParameter>& layers, int density) const {
        Sheet::setDensity(density);
        return drawFrames(layers, m_size, m_frames, m_origin);
    }

    void add(const std::string& name, const std::vector<RenderParameter>& layers, Point height = {}) {
        const std::vector<BitmapData> fine = draw(layers, 2);
        m_pictures.add(name, draw(layers, 1), fine, {m_origin.x + height.x, m_origin.y + height.y});
    }

    void addBase(const std::string& name, std::string_view color, const Value& line) {
        const uint32_t rgb = ColorDefinition::_getColor(color);
        const std::string &panels = drawingOf(line, 3), &blend = line.word(4);
        std::vector<RenderParameter> layers{{line.word(2)}};
        // Overlay needs the panels twice, first unchanged and then tinted on top. Multiply puts
        // only the tinted panels on the base.
        if (blend == "overlay") {
            layers.push_back({panels});
            layers.push_back({panels, FilterMetod::_getColorAG(rgb), Blend::overlay});
        } else if (blend == "multiply") {
            layers.push_back({panels, FilterMetod::_getColor(rgb), Blend::multiply});
        } else {
            line.location().fail("unknown blend mode '" + blend + "'");
        }
        std::vector<BitmapData> states = draw(layers, 2);
        // Expects one picture per frame. The frames count from 0 but the file names from 1.
        for (int i = 0; i < m_frames; ++i)
            m_bases.emplace_back(basePictureFile(name, color, i + 1), std::move(states[i]));
    }

    IntPoint m_size;
    Point m_origin;
    int m_frames = 0;
    BitmapCacheWriter m_pictures;
    decltype(Pictures::bases) m_bases;
};

}  // namespace

// The ending is only used for the check: the word "tank" with the ending "_top" needs a drawing
// "tank_top", but "tank" is returned.
std::string drawingOf(const Value& value, size_t word, const std::string& ending) {
    const std::string& name = value.word(word);
    if (!hasSymbol(name + ending)) value.location().fail("there is no drawing '" + name + ending + "'");
    return name;
}

Pictures makePictures(const std::string& list) {
    PictureMaker maker;
    SourceLocation location{list, 0};
    std::istringstream lines(readTextFile(list));
    for (std::string line; std::getline(lines, line);) {
        ++location.line;
        // Only a '#' in the first column makes a comment here; further to the right it is part of
        // a word.
        if (!line.starts_with('#')) maker.read(Value(line, location));
    }
    return maker.make();
}

}  // namespace qor::bake
