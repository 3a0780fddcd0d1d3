#include "base/clock.h"

#include <chrono>
#include <vector>

#include "base/errors.h"

namespace qor {
namespace {

int64_t realTime() {
    using namespace std::chrono;
    return duration_cast<milliseconds>(steady_clock::now().time_since_epoch()).count();
}

}  // namespace

Clock::Clock(Mode mode) : m_mode(mode), m_start(mode == real ? realTime() : 0) {}

int64_t Clock::now() const { return m_mode == real ? realTime() - m_start : m_start; }

void Clock::advance(int64_t milliseconds) {
    if (m_mode == real) throw IllegalOperationError("a clock that follows real time can't be pushed");
    m_start += milliseconds;
}

int Timers::timeout(double delay, std::function<void()> call) { return interval(delay, std::move(call), 1); }

int Timers::interval(double delay, std::function<void()> call, unsigned times) {
    m_timers[++m_lastId] = {std::move(call), delay, m_clock.now(), times};
    return m_lastId;
}

bool Timers::clear(int id) { return m_timers.erase(id) > 0; }

void Timers::frame() {
    std::vector<int> due;
    for (const auto& [id, timer] : m_timers)
        if (m_clock.now() - timer.since >= timer.delay) due.push_back(id);

    for (const int id : due) {
        const auto found = m_timers.find(id);
        if (found == m_timers.end()) continue;  // cleared by one that fired before it

        // Also when the callback throws, its call counts.
        struct Settle {
            Timers& timers;
            int id;
            ~Settle() {
                const auto timer = timers.m_timers.find(id);
                if (timer == timers.m_timers.end()) return;
                const int64_t now = timers.m_clock.now();
                int64_t& since = timer->second.since;
                const auto delay = static_cast<int64_t>(timer->second.delay);
                since = timers.m_pace == keepPhase && delay > 0 ? now - (now - since) % delay : now;
                if (timer->second.times == 1)
                    timers.m_timers.erase(timer);
                else if (timer->second.times > 1)
                    --timer->second.times;
            }
        } settle{*this, id};
        const std::function<void()> call = found->second.call;
        call();
    }
}

}  // namespace qor
