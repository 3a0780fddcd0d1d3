#pragma once

#include <cstdint>
#include <functional>
#include <map>

#include "base/signal.h"

namespace qor {

// Measures time in milliseconds since the clock was created. Only advance() moves a manual clock, so that
// tests and battles without a screen can run faster than real time.
class Clock {
public:
    enum Mode { real, manual };
    explicit Clock(Mode mode = real);

    int64_t now() const;
    void advance(int64_t milliseconds);  // only for manual clocks, else throws IllegalOperationError

private:
    Mode m_mode;
    // The time at which the clock was created. For a manual clock, the current time.
    int64_t m_start;
};

// Calls functions once after a delay, or repeatedly. These functions may create and clear timers, even their
// own. Their exceptions are logged and don't stop other timers.
class Timers {
public:
    // `fixedDelay` waits for the interval after each call, `fixedRate` calls at multiples of the interval and
    // skips missed calls.
    enum IntervalMode { fixedDelay, fixedRate };
    explicit Timers(const Clock& clock, IntervalMode intervalMode = fixedDelay)
        : m_clock(clock), m_intervalMode(intervalMode) {}

    // Delays are in milliseconds. The functions return the timer's id, which is never reused.
    int timeout(double delay, std::function<void()> call);
    // `times`: number of calls; 0: until the timer is cleared.
    int interval(double delay, std::function<void()> call, unsigned times = 0);
    // These timers are cleared when `owner` is destroyed or detached.
    int timeout(Listener& owner, double delay, std::function<void()> call);
    int interval(Listener& owner, double delay, std::function<void()> call, unsigned times = 0);
    bool clear(int id);  // returns false if the timer had already ended

    int64_t now() const { return m_clock.now(); }

    // Calls the functions whose time has come, each only once, even if several of its intervals have passed.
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
