/*
 * Runs a stage's timers, input and frames in a fixed order. run() calls step() until the screen is
 * closed, and step() calls frame() only when m_nextFrameTime has come.
 */
#include "display/main_loop.h"

#include "display/tween.h"

namespace qor {

MainLoop::MainLoop(Stage& stage, const Clock& clock, Screen* screen)
    : frameTimers(clock),
      eventTimers(clock, Timers::fixedRate),
      m_stage(stage),
      m_clock(clock),
      m_screen(screen),
      m_nextFrameTime(static_cast<double>(clock.now())) {}

void MainLoop::step() {
    eventTimers.runDue();
    if (m_screen) callSafely([this] { m_screen->readInput(); });

    const double now = static_cast<double>(m_clock.now()), period = 1000 / std::max(1.0, m_stage.frameRate);
    if (now < m_nextFrameTime) return;
    // Stay on the grid of frame times: with a period of 20, a frame due at 100 and run at 107 is
    // followed by one at 120. After a delay until 145, the grid restarts and gives 165.
    m_nextFrameTime += period;
    if (m_nextFrameTime <= now) m_nextFrameTime = now + period;
    frame();
}

void MainLoop::frame() {
    frameTimers.runDue();
    m_stage.enterFrame();
    stepTweens();
    callSafely([this] { m_stage.input.frame(); });
    deleteReleased();
    if (m_screen) callSafely([this] { m_screen->draw(); });
}

void MainLoop::run() {
    constexpr double MAX_WAIT = 5;  // milliseconds; longer waits would delay event timers
    while (!m_screen->closed()) {
        step();
        const double left = std::min(MAX_WAIT, m_nextFrameTime - static_cast<double>(m_clock.now()));
        if (left >= 1) m_screen->wait(static_cast<int>(left));
    }
}

}  // namespace qor
