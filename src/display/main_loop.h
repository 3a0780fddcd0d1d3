#pragma once

#include "base/clock.h"
#include "display/stage.h"

namespace qor {

// Displays a stage and reads its input. The game's window implements this.
class Screen {
public:
    virtual ~Screen() = default;
    virtual void readInput() = 0;
    virtual void draw() = 0;
    virtual void wait(int milliseconds) = 0;  // returns earlier if there is input
    virtual bool closed() const = 0;
};

// The program's main loop. Each step runs event timers and reads input. If the next frame is due, it then
// runs frame timers, emits Stage::enterFrame, updates tweens, destroys released objects and draws. The frame
// rate is that of the stage, not of the monitor; missed frames are skipped. Exceptions of callbacks are
// reported to `uncaughtError`.
class MainLoop {
public:
    MainLoop(Stage& stage, const Clock& clock, Screen* screen = nullptr);

    void step();
    void run();  // returns when the screen is closed

    Timers frameTimers;  // checked once per frame
    // Checked at each step, also between frames. A late call doesn't delay the following ones.
    Timers eventTimers;

private:
    void frame();

    Stage& m_stage;
    const Clock& m_clock;
    Screen* m_screen;
    double m_nextFrameTime = 0;  // milliseconds
};

}  // namespace qor
