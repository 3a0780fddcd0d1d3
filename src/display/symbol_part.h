#pragma once

#include <string>
#include <vector>

#include "display/raster.h"

namespace qor {

// A piece of an SVG drawing, shared by all instances that show it.
class Drawing {
public:
    // `path`: the file that the text is from; the pictures in it lie beside it. Throws a DataError when the
    // text is no SVG.
    Drawing(const std::string& svg, const std::string& path, double width, double height);
    ~Drawing();

    const Rectangle& area() const { return m_area; }
    void paint(Painter& painter, const Brush& brush);

private:
    void* m_handle;  // librsvg's
    double m_width, m_height;
    Rectangle m_area;
    std::vector<Raster> m_rasters;  // one for each size in use, the latest last
};

// What a symbol is made of.
struct SymbolPart {
    enum Kind { clip, picture, drawing, text } kind = clip;
    std::string name;  // of clips and texts
    Matrix place;

    int frames = 1;  // of clips and pictures
    struct Inner {
        int frame;  // 0: in all of them
        std::shared_ptr<SymbolPart> part;
    };
    std::vector<Inner> parts;  // of clips, in the order of drawing

    std::shared_ptr<const Sheet> sheet;                      // of pictures: the frames side by side
    std::shared_ptr<Drawing> art;                            // of drawings
    std::vector<std::pair<std::string, std::string>> style;  // of texts: the element's attributes
    std::string content;

    const std::string* attribute(const char* key) const {
        for (const auto& [name_, value] : style)
            if (name_ == key) return &value;
        return nullptr;
    }
};

std::shared_ptr<SymbolPart> readSvgSymbol(const std::string& path);

}  // namespace qor
