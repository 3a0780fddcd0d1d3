#pragma once

#include <memory>
#include <string>
#include <vector>

#include "display/sheet.h"

namespace qor {

// The frames of one picture, shared by all Render objects that show it. The sheet stores the frames without
// their transparent margins.
struct RenderPrototype {
    struct Frame {
        PixelRect sheetArea;  // the frame's visible part on the sheet
        IntPoint offset;      // from the frame's top left corner to its visible part
    };

    std::string _name;
    IntPoint _sizeOfRender;      // of a whole frame, in pixels
    std::vector<Frame> _frames;  // at least one
    std::shared_ptr<const Sheet> sheet;
    Point origin = {};  // the point of a frame that lies at the display object's position

    int totalFrames() const { return static_cast<int>(_frames.size()); }
    // `number` starts at 1 and is clamped to the existing frames.
    const Frame& frame(int number) const { return _frames[std::clamp(number, 1, totalFrames()) - 1]; }
};

}  // namespace qor
