/*
 * Measures time with a real or a manual clock, and runs callbacks after a delay. Timers don't fire
 * by themselves: runDue() must be called regularly, and compares the clock with the time at which
 * each timer was last started.
 */
#include "base/clock.h"

#include <chrono>
#include <vector>

#include "base/errors.h"

namespace qor {
namespace {

int64_t realTime() {
    using namespace std::chrono;
    // The steady clock isn't affected when the system time is changed.
    return duration_cast<milliseconds>(steady_clock::now().time_since_epoch()).count();
}

}  // namespace

Clock::Clock(Mode mode) : m_mode(mode), m_start(mode == real ? realTime() : 0) {}

// For a manual clock, m_start is the current time itself, and advance() moves it.
int64_t Clock::now() const { return m_mode == real ? realTime() - m_start : m_start; }

void Clock::advance(int64_t milliseconds) {
    if (m_mode == real) throw IllegalOperationError("only a manual clock can be advanced");
    m_start += milliseconds;
}

int Timers::timeout(double delay, std::function<void()> call) { return interval(delay, std::move(call), 1); }

// With `times` = 0 the timer repeats until it is cleared or becomes inactive, because runDue()
// only counts down numbers above 1.
int Timers::interval(double delay, std::function<void()> call, unsigned times) {
    m_timers[++m_lastId] = {std::move(call), delay, m_clock.now(), times};
    return m_lastId;
}

int Timers::timeout(Listener& owner, double delay, std::function<void()> call) {
    return interval(owner, delay, std::move(call), 1);
}

int Timers::interval(Listener& owner, double delay, std::function<void()> call, unsigned times) {
    const int id = interval(delay, std::move(call), times);
    m_timers[id].owner = owner.alive();
    return id;
}

bool Timers::clear(int id) {
    const auto timer = m_timers.find(id);
    if (timer == m_timers.end()) return false;
    const bool isActive = timer->second.isActive();
    m_timers.erase(timer);
    return isActive;
}

void Timers::runDue() {
    // Callbacks can add or clear timers, which could invalidate an iterator over m_timers. So the
    // IDs are collected first, and timers added by a callback wait for the next call.
    std::vector<int> due;
    for (const auto& [id, timer] : m_timers)
        if (!timer.isActive() || m_clock.now() - timer.since >= timer.delay) due.push_back(id);

    for (const int id : due) {
        auto timer = m_timers.find(id);
        if (timer == m_timers.end()) continue;  // cleared by a previous callback
        // Calls a copy, because a callback that clears its own timer would destroy the function
        // while it runs.
        if (timer->second.isActive()) callSafely(std::function(timer->second.call));

        // The callback may have cleared this timer, so the old iterator can't be used.
        timer = m_timers.find(id);
        if (timer == m_timers.end()) continue;
        auto& [call, delay, since, times, owner] = timer->second;
        const int64_t now = m_clock.now();
        const auto interval = static_cast<int64_t>(delay);
        // A fixed rate keeps to the original grid: with a start at 1000, a delay of 100 and the
        // time 1250, `since` becomes 1200, and the next call is due at 1300. Missed calls are
        // skipped. The test for 0 prevents a division by zero for delays below 1 ms.
        since = m_intervalMode == fixedRate && interval > 0 ? now - (now - since) % interval : now;
        if (times == 1 || !timer->second.isActive())
            m_timers.erase(timer);
        else if (times > 1)
            --times;
    }
}

}  // namespace qor
