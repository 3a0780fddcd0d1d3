#pragma once

#include <cstdint>
#include <functional>
#include <map>

#include "base/signal.h"

namespace qor {

// Measures time in milliseconds since the clock was created. A manual clock only moves when advance() is
// called, so that tests and battles without a screen can run faster than real time.
class Clock {
public:
    enum Mode { real, manual };
    explicit Clock(Mode mode = real);

    int64_t now() const;
    void advance(int64_t milliseconds);  // throws IllegalOperationError unless the clock is manual

private:
    Mode m_mode;
    int64_t m_start;  // when the clock was created; the current time if the clock is manual
};

// Calls functions once after a delay, or repeatedly at an interval. A callback may create and clear timers,
// also its own. Exceptions of callbacks are logged and don't stop other timers.
class Timers {
public:
    // How an interval timer repeats: `fixedDelay` waits for the interval after each call has ended,
    // `fixedRate` calls at multiples of the interval and skips calls that were missed.
    enum IntervalMode { fixedDelay, fixedRate };
    explicit Timers(const Clock& clock, IntervalMode intervalMode = fixedDelay)
        : m_clock(clock), m_intervalMode(intervalMode) {}

    // Delays are in milliseconds. The functions return the timer's id, which is never reused.
    int timeout(double delay, std::function<void()> call);
    // Calls `call` the given number of times, or until the timer is cleared if `times` is 0.
    int interval(double delay, std::function<void()> call, unsigned times = 0);
    // These timers are cleared when `owner` is destroyed or detached.
    int timeout(Listener& owner, double delay, std::function<void()> call);
    int interval(Listener& owner, double delay, std::function<void()> call, unsigned times = 0);
    bool clear(int id);  // returns false if the timer had already ended

    int64_t now() const { return m_clock.now(); }

    // Calls each timer that is due once. The main loop does this once per displayed frame.
    void runDue();

private:
    struct Timer {
        std::function<void()> call;
        double delay;
        int64_t since;   // start of the current interval
        unsigned times;  // remaining calls; 0 if unlimited
        std::shared_ptr<const bool> owner = {};

        bool isActive() const { return !owner || *owner; }
    };

    const Clock& m_clock;
    IntervalMode m_intervalMode;
    std::map<int, Timer> m_timers;
    int m_lastId = -1;
};

}  // namespace qor
