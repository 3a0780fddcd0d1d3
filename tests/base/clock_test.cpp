/*
 * Tests timers with a clock that moves only when a test advances it, so the times are exact. run
 * plays frames by advancing the clock and calling runDue, and the callbacks from note append the
 * time to a text that the tests compare.
 */
#include "base/clock.h"

#include <gtest/gtest.h>

#include <stdexcept>
#include <string>

using namespace qor;

namespace {

struct TimersTest : testing::Test {
    // Simulates displayed frames of 40 ms.
    void run(Timers& on, int frames) {
        for (int i = 0; i < frames; ++i) {
            clock.advance(40);
            on.runDue();
        }
    }
    // Returns a callback that appends the current time to `calls`.
    std::function<void()> note() {
        return [this] { calls += std::to_string(clock.now()) + " "; };
    }
    // Must be declared before timers, which is constructed with it.
    Clock clock{Clock::manual};
    Timers timers{clock};
    std::string calls;
};

}  // namespace

TEST_F(TimersTest, TimeoutIsCalledInTheFirstFrameAfterItsDelay) {
    timers.timeout(100, note());
    timers.timeout(0, note());
    EXPECT_EQ(calls, "");
    run(timers, 5);
    // Frames come at 40, 80 and 120. The delay of 0 is due at 40, that of 100 at 120.
    EXPECT_EQ(calls, "40 120 ");
}

TEST_F(TimersTest, IntervalSkipsCallsThatWereMissed) {
    timers.interval(100, note(), 3);
    run(timers, 3);
    clock.advance(1000);
    run(timers, 10);
    // The jump leads to 1120 without a frame, so the next call comes at 1160, once for all that
    // were missed. The following one is due at 1160 + 100 and comes at 1280, the third and last.
    EXPECT_EQ(calls, "120 1160 1280 ");
}

TEST_F(TimersTest, FixedRateIntervalDoesNotDrift) {
    Timers steady{clock, Timers::fixedRate};
    steady.interval(100, note());
    run(steady, 13);
    // The calls stay due at 100, 200, 300 and so on, however late the frame before was.
    EXPECT_EQ(calls, "120 200 320 400 520 ");
}

TEST_F(TimersTest, CallbackCanClearItselfAndOtherTimers) {
    const int first = timers.timeout(10, note());
    EXPECT_TRUE(timers.clear(first));
    EXPECT_FALSE(timers.clear(first));

    // Declared first, as the callback needs both numbers, which are known only after it has been
    // registered.
    int own = 0, other = 0;
    own = timers.interval(10, [&] {
        note()();
        EXPECT_TRUE(timers.clear(own));
        EXPECT_TRUE(timers.clear(other));
        timers.timeout(0, note());  // called in the next frame
    });
    other = timers.timeout(10, note());
    run(timers, 4);
    // other was due in the same frame, but was cleared before its turn.
    EXPECT_EQ(calls, "40 80 ");
    EXPECT_FALSE(timers.clear(other));
}

TEST_F(TimersTest, ExceptionOfACallbackDoesNotStopOtherTimers) {
    timers.timeout(10, [&] {
        note()();
        throw std::runtime_error("late");
    });
    timers.timeout(10, note());
    run(timers, 3);
    // The exception doesn't leave runDue, and the timeout that threw isn't tried again.
    EXPECT_EQ(calls, "40 40 ");
}

TEST_F(TimersTest, DestroyingTheOwnerClearsItsTimers) {
    struct Panel : Listener {};
    auto panel = std::make_unique<Panel>();
    const int timeout = timers.timeout(*panel, 100, note());
    timers.interval(*panel, 10, note());
    // Destroys the owner while the timers are running, after its interval was called once.
    timers.interval(
        10, [&] { panel.reset(); }, 1);
    run(timers, 4);
    EXPECT_EQ(calls, "40 ");
    EXPECT_FALSE(timers.clear(timeout));
}
