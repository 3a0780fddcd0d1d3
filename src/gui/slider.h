#pragma once

#include <functional>

#include "display/interactive.h"

namespace qor {

// Lets the player drag a knob along a line, or click the line. The position is 0 at the line's left end and 1
// at the right end. Knob and line must have the same parent.
class SliderConroler : public Listener {
public:
    // Calls `moved` when the knob is released and, if `reportInterval` isn't 0, every `reportInterval` frames
    // while the knob is dragged.
    SliderConroler(Interactive& knob, Interactive& line, double position = 0.8, int reportInterval = 0);

    void _setPosition(double position);  // doesn't call `moved`
    double _getPosition() const;

    std::function<void(double position)> moved;

private:
    void onKnob(PointerEvent&);
    void onLine(PointerEvent& event);
    void onFrame();
    void onRelease(PointerEvent&);
    void report();

    Interactive& m_knob;
    Interactive& m_line;
    const int m_reportInterval;
    double m_lastReported = -1;
    int m_dragFrames = 0;
};

}  // namespace qor
