#pragma once

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "display/sheet.h"

namespace qor {

// Describes a symbol (a picture or animation from the game's assets) or a part of it.
struct SymbolPart {
    enum Kind { clip, picture, box, text } kind = clip;
    Point position;  // in the coordinates of the clip that contains the part
    int frames = 1;  // for clips and pictures
    struct Child {
        int frame;  // the frame that shows the child; 0 if all frames do
        std::shared_ptr<SymbolPart> part;
    };
    std::vector<Child> children;         // only for clips; in drawing order
    std::shared_ptr<const Sheet> sheet;  // only for pictures; contains all frames side by side
    std::map<std::string, std::string, std::less<>> attributes;  // the attributes of the SVG element
    std::string content;                                         // the text to show, if `kind` is `text`

    std::string attribute(std::string_view name, std::string_view fallback = {}) const;
    double number(std::string_view name) const;  // 0 if the attribute doesn't exist
};

std::shared_ptr<SymbolPart> readSvgSymbol(const std::string& path);

}  // namespace qor
