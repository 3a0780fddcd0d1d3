#pragma once

#include <functional>

#include "display/bitmap.h"
#include "display/container.h"

namespace qor {

// Stands beside a long content: shows which part of it is seen, and moves it. Where all is seen it hides.
class GScrollBar : public Container {
public:
    static constexpr int WIDTH = 15;

    explicit GScrollBar(double height);

    void _redraw(double contentHeight, double offset);
    void light(bool on);  // while a hand moves the content

    std::function<void(double offset)> moved;  // by the player, maybe beyond the ends

private:
    void onPress(PointerEvent& event);
    void onMove(PointerEvent& event);
    void onRelease(PointerEvent& event);

    const double m_height;
    double m_contentHeight = 0;
    double m_grip = 0;  // where the thumb is held
    FilledRectangle m_ground, m_thumbArea;
    Container m_thumb;
};

}  // namespace qor
