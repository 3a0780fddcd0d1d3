#include "display/main_loop.h"

#include "display/tween.h"

namespace qor {

MainLoop::MainLoop(Stage& stage, const Clock& clock, Screen* screen)
    : frameTimers(clock),
      eventTimers(clock, Timers::fixedRate),
      m_stage(stage),
      m_clock(clock),
      m_screen(screen),
      m_due(static_cast<double>(clock.now())) {}

void MainLoop::step() {
    eventTimers.runDue();
    if (m_screen) callSafely([this] { m_screen->readInput(); });

    const double now = static_cast<double>(m_clock.now()), period = 1000 / std::max(1.0, m_stage.frameRate);
    if (now < m_due) return;
    m_due += period;
    if (m_due <= now) m_due = now + period;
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
    constexpr double LONGEST_WAIT = 5;  // so that event timers are in time
    while (!m_screen->closed()) {
        step();
        const double left = std::min(LONGEST_WAIT, m_due - static_cast<double>(m_clock.now()));
        if (left >= 1) m_screen->wait(static_cast<int>(left));
    }
}

}  // namespace qor
