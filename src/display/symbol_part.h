#pragma once

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "display/sheet.h"

namespace qor {

// What a symbol is made of.
struct SymbolPart {
    enum Kind { clip, picture, box, text } kind = clip;
    Point place;     // of its origin, in the clip around it
    int frames = 1;  // of clips and pictures
    struct Inner {
        int frame;  // 0: in all of them
        std::shared_ptr<SymbolPart> part;
    };
    std::vector<Inner> parts;                                    // of clips, in the order of drawing
    std::shared_ptr<const Sheet> sheet;                          // of pictures: the frames side by side
    std::map<std::string, std::string, std::less<>> attributes;  // of an element in a drawing
    std::string content;                                         // of texts

    std::string attribute(std::string_view name, std::string_view otherwise = {}) const;
    double number(std::string_view name) const;  // 0, where there is none
};

std::shared_ptr<SymbolPart> readSvgSymbol(const std::string& path);

}  // namespace qor
