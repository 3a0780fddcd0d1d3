#pragma once

#include "base/clock.h"
#include "display/stage.h"

namespace qor {

// Displays a stage and reads its input.
class Screen {
public:
    virtual ~Screen() = default;
    virtual void readInput() = 0;
    virtual void draw() = 0;
    virtual void wait(int milliseconds) = 0;  // returns earlier if there is input
    virtual bool closed() const = 0;
};

// Each step runs `eventTimers` and reads input. If the next frame is due, it then runs `frameTimers`, emits
// Stage::enterFrame, updates tweens, destroys released objects and draws. Missed frames are skipped.
// Exceptions of callbacks are reported to `uncaughtError`.
class MainLoop {
public:
    MainLoop(Stage& stage, const Clock& clock, Screen* screen = nullptr);

    void step();
    void run();  // returns when the player closes the window

    Timers frameTimers;  // runs due functions once per displayed frame
    // Runs functions on time, even between two displayed frames. A late call of an interval timer doesn't
    // delay the calls after it.
    Timers eventTimers;

private:
    void frame();

    Stage& m_stage;
    const Clock& m_clock;
    Screen* m_screen;
    double m_nextFrameTime = 0;  // time on m_clock, in milliseconds
};

}  // namespace qor
