#pragma once

#include <functional>

#include "display/bitmap.h"
#include "display/container.h"

namespace qor {

// A panel that slides out of an edge and back behind it. The edge runs through the origin.
class HoldSlider : public Container {
public:
    enum Side { TYPE_LEFT, TYPE_RIGHT, TYPE_TOP, TYPE_BOTTON };

    // What is seen of the panel is at most as large as the mask.
    HoldSlider(DisplayObject& panel, int maskWidth, int maskHeight, Side side);

    // From 0, hidden, to 1. A slide that is overtaken by another never reports its end.
    void _slideProgress(double progress, int frames = 0);
    double progress() const { return m_progress; }
    void _refreshMaskSize(int width, int height);

    std::function<void(double progress)> ended;  // after each slide

private:
    void slide(int frames);

    DisplayObject& m_panel;
    FilledRectangle m_mask;
    const Side m_side;
    double m_progress = -1;  // nothing was asked yet
};

}  // namespace qor
