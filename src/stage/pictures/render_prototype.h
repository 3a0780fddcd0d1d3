#pragma once

#include <memory>
#include <string>
#include <vector>

#include "display/sheet.h"

namespace qor {

// The frames of one picture, shared by all that show it. Each has the full size for those who place it; kept
// and drawn is only the part of it in which there is something.
struct RenderPrototype {
    struct Frame {
        PixelRect part;   // of the sheet
        IntPoint corner;  // where that part lies in the frame
    };

    std::string _name;
    IntPoint _sizeOfRender;
    std::vector<Frame> _frames;  // at least one
    std::shared_ptr<const Sheet> sheet;
    Point origin = {};  // of the full size; it lies where the picture is put

    int totalFrames() const { return static_cast<int>(_frames.size()); }
    // Counted from 1; outside: the first or last one.
    const Frame& frame(int number) const { return _frames[std::clamp(number, 1, totalFrames()) - 1]; }
};

}  // namespace qor
