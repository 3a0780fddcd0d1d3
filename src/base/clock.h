#pragma once

#include <cstdint>
#include <functional>
#include <map>

#include "base/signal.h"

namespace qor {

// Whole milliseconds since its start. It follows real time, or stands still and is pushed by hand: tests and
// battles without a screen outrun real time that way.
class Clock {
public:
    enum Mode { real, byHand };
    explicit Clock(Mode mode = real);

    int64_t now() const;
    void advance(int64_t milliseconds);  // a clock by hand only

private:
    Mode m_mode;
    int64_t m_start;  // by hand: the time itself
};

// Timers that are looked at once a frame. None fires inside the call that made it, earlier than its delay, or
// twice in one frame. Ids are never used again; a callback may make and clear timers, its own too, and what
// it throws stops no other.
class Timers {
public:
    // When a period of an interval begins: with the end of the last call, or in step with the first period.
    enum Pace { afterCall, keepPhase };
    explicit Timers(const Clock& clock, Pace pace = afterCall) : m_clock(clock), m_pace(pace) {}

    int timeout(double delay, std::function<void()> call);
    // 0 times: without end.
    int interval(double delay, std::function<void()> call, unsigned times = 0);
    // These end with their owner, as its links to signals do.
    int timeout(Listener& owner, double delay, std::function<void()> call);
    int interval(Listener& owner, double delay, std::function<void()> call, unsigned times = 0);
    bool clear(int id);  // true when it was still to fire

    int64_t now() const { return m_clock.now(); }  // the clock's time

    // The frame driver calls this once a frame.
    void frame();

private:
    struct Timer {
        std::function<void()> call;
        double delay;
        int64_t since;
        unsigned times;  // calls left; 0 without end
        std::shared_ptr<const bool> owner = {};

        bool live() const { return !owner || *owner; }
    };

    const Clock& m_clock;
    Pace m_pace;
    std::map<int, Timer> m_timers;
    int m_lastId = -1;
};

}  // namespace qor
