#pragma once

#include <functional>

#include "display/bitmap.h"
#include "display/container.h"

namespace qor {

// Slides a panel in and out, as if from behind an edge at this object's position.
class HoldSlider : public Container {
public:
    // Where the panel appears, seen from this object's position.
    enum Side { TYPE_LEFT, TYPE_RIGHT, TYPE_TOP, TYPE_BOTTON };

    // The panel is visible within `maskWidth` x `maskHeight` pixels.
    HoldSlider(DisplayObject& panel, int maskWidth, int maskHeight, Side side);

    // Slides the panel to `progress`: 0 is hidden, 1 is fully visible. A new slide replaces a running one,
    // which then never calls `ended`.
    void _slideProgress(double progress, int frames = 0);
    double progress() const { return m_progress; }
    void _refreshMaskSize(int width, int height);

    std::function<void(double progress)> ended;

private:
    void slide(int frames);

    DisplayObject& m_panel;
    FilledRectangle m_mask;
    const Side m_side;
    double m_progress = -1;  // -1: not set yet
};

}  // namespace qor
