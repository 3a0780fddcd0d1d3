#pragma once

#include <functional>

#include "display/bitmap.h"
#include "display/container.h"

namespace qor {

// A vertical scroll bar, hidden if all of the content is visible.
class GScrollBar : public Container {
public:
    static constexpr int WIDTH = 15;

    explicit GScrollBar(double height);

    void _redraw(double contentHeight, double offset);
    void highlight(bool on);  // makes the thumb opaque

    // Called when the player drags the thumb. `offset` is in pixels and can lie outside the valid range.
    std::function<void(double offset)> moved;

private:
    void onPress(PointerEvent& event);
    void onMove(PointerEvent& event);
    void onRelease(PointerEvent& event);

    const double m_height;
    double m_contentHeight = 0;
    double m_grabOffset = 0;  // pixels from the thumb's top to the pointer
    FilledRectangle m_track, m_thumbShape;
    Container m_thumb;
};

}  // namespace qor
