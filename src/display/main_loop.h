#pragma once

#include "base/clock.h"
#include "display/stage.h"

namespace qor {

// Where a stage is shown and where its input comes from.
class Screen {
public:
    virtual ~Screen() = default;
    virtual void readInput() = 0;
    virtual void draw() = 0;
    virtual void wait(int milliseconds) = 0;  // less when there is input
    virtual bool closed() const = 0;
};

// Drives the program. One pass: event timers, input; then, when one is due, a frame: frame timers, the frame
// signal, tweens, freeing, drawing. Frames come at the stage's rate whatever the monitor does; missed ones
// are not caught up. Whatever a callback throws goes to `uncaughtError`, and the loop goes on.
class MainLoop {
public:
    MainLoop(Stage& stage, const Clock& clock, Screen* screen = nullptr);

    void step();  // one pass
    void run();   // until its screen is closed

    Timers frameTimers;  // looked at once a frame
    Timers eventTimers;  // looked at between frames; they keep their phase

private:
    void frame();

    Stage& m_stage;
    const Clock& m_clock;
    Screen* m_screen;
    double m_due = 0;  // the next frame's time
};

}  // namespace qor
