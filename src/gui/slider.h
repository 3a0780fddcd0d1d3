#pragma once

#include <functional>

#include "display/interactive.h"

namespace qor {

// A knob on a line, from 0 at the line's left end to 1 at the right one. Both lie in the same container. A
// press on the line brings the knob there.
class SliderConroler : public Listener {
public:
    // Moves are told when the knob is let go, and every `reportEvery` frames while it is dragged; 0: never.
    SliderConroler(Interactive& knob, Interactive& line, double position = 0.8, int reportEvery = 0);

    void _setPosition(double position);  // tells nobody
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
    const int m_reportEvery;
    double m_reported = -1;
    int m_frames = 0;  // of dragging
};

}  // namespace qor
