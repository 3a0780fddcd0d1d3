/*
 * Drives a stage from a clock: step() runs posted calls, event timers and input each time, and a
 * frame only once m_due is reached. run() repeats step() and waits in between. Callbacks go
 * through guard(), so an exception in one stage of the work doesn't keep the later ones from
 * running.
 */
#include "display/loop.h"

#include <chrono>
#include <thread>

#include "base/log.h"
#include "display/tween.h"

namespace qor {
namespace {

constexpr Logger logger("display.Loop");

}  // namespace

Loop::Loop(Stage& stage, const Clock& clock, Screen* screen)
    : frameTimers(clock),
      eventTimers(clock, Timers::keepPhase),
      m_stage(stage),
      m_clock(clock),
      m_screen(screen),
      m_due(static_cast<double>(clock.now())) {}

void Loop::post(std::function<void()> call) {
    const std::lock_guard lock(m_mutex);
    m_posted.push_back(std::move(call));
}

void Loop::step() {
    // Take the calls out under the lock but run them without it. A call may thus post another one
    // without a deadlock; that one runs in the next step.
    std::vector<std::function<void()>> posted;
    {
        const std::lock_guard lock(m_mutex);
        posted.swap(m_posted);
    }
    for (const auto& call : posted) guard(call);
    guard([this] { eventTimers.frame(); });
    if (m_screen) guard([this] { m_screen->readInput(); });

    const double now = static_cast<double>(m_clock.now()), period = 1000 / std::max(1.0, m_stage.frameRate);
    if (now < m_due) return;
    // Counting from the due time instead of `now` keeps the rate steady. With a period of 20, a
    // frame due at 100 but run at 107 is followed by one at 120. If it runs at 145, 120 has passed
    // too, so the next is due at 165.
    m_due += period;
    if (m_due <= now) m_due = now + period;
    frame();
}

void Loop::frame() {
    guard([this] { frameTimers.frame(); });
    guard([this] { m_stage.frame(); });
    guard(stepTweens);
    guard([this] { m_stage.input.frame(); });
    guard(releaseNow);
    if (m_screen) guard([this] { m_screen->draw(); });
}

void Loop::run() {
    constexpr double LONGEST_WAIT = 5;  // so that event timers and posted calls are in time
    m_running = true;
    while (m_running && !(m_screen && m_screen->closed())) {
        step();
        const double left = std::min(LONGEST_WAIT, m_due - static_cast<double>(m_clock.now()));
        // Would become a wait of 0 when cast to int.
        if (left < 1) continue;
        if (m_screen)
            m_screen->wait(static_cast<int>(left));
        else
            std::this_thread::sleep_for(std::chrono::milliseconds(static_cast<int>(left)));
    }
}

void Loop::guard(const std::function<void()>& call) {
    UncaughtError error;
    try {
        call();
        return;
    } catch (const std::exception& thrown) {
        error.message = thrown.what();
    } catch (...) {
        error.message = "something that is no error";
    }
    // The handler may throw as well, which is logged apart from the first error.
    try {
        uncaughtError(error);
    } catch (const std::exception& thrown) {
        logger.error("while an error was handled: {}", thrown.what());
    }
    if (!error.handled) logger.error("uncaught: {}", error.message);
}

}  // namespace qor
