#pragma once

#include <memory>
#include <string>
#include <vector>

#include "display/sheet.h"

namespace qor {

// The frames of one picture, shared by all Render objects that show it. All frames have the same size, but
// the sheet only stores the part of each frame that isn't transparent.
struct RenderPrototype {
    struct Frame {
        PixelRect sheetArea;  // where the stored part lies on the sheet
        IntPoint offset;      // where the stored part lies in the frame
    };

    std::string _name;
    IntPoint _sizeOfRender;      // the size of a whole frame in pixels
    std::vector<Frame> _frames;  // at least one
    std::shared_ptr<const Sheet> sheet;
    Point origin = {};  // the point of a frame that lies at the display object's position

    int totalFrames() const { return static_cast<int>(_frames.size()); }
    // `number` begins with 1 and is clamped to the existing frames.
    const Frame& frame(int number) const { return _frames[std::clamp(number, 1, totalFrames()) - 1]; }
};

}  // namespace qor
