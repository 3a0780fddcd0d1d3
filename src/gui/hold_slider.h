#pragma once

#include <functional>

#include "display/bitmap.h"
#include "display/container.h"

namespace qor {

// Slides a panel in and out at an edge. The edge goes through the slider's origin, and a mask hides the panel
// behind it.
class HoldSlider : public Container {
public:
    enum Side { TYPE_LEFT, TYPE_RIGHT, TYPE_TOP, TYPE_BOTTON };

    // The mask limits the visible part of the panel.
    HoldSlider(DisplayObject& panel, int maskWidth, int maskHeight, Side side);

    // Slides the panel to `progress`: 0 is hidden, 1 is fully visible. A new slide replaces a running one,
    // which then never calls `ended`.
    void _slideProgress(double progress, int frames = 0);
    double progress() const { return m_progress; }
    void _refreshMaskSize(int width, int height);

    std::function<void(double progress)> ended;  // called after each slide

private:
    void slide(int frames);

    DisplayObject& m_panel;
    FilledRectangle m_mask;
    const Side m_side;
    double m_progress = -1;  // negative before the first slide
};

}  // namespace qor
