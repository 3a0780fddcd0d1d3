/*
 * Checks the timing and error handling of the main loop. The clock is set by hand and moves only
 * through advance(), so the results don't depend on the speed of the machine. Each test then calls
 * step() and looks at which frames, timers and error reports came out of it.
 */
#include "display/main_loop.h"

#include <gtest/gtest.h>

#include <stdexcept>

using namespace qor;

namespace {

struct EventRecorder : Listener {
    std::string events;
    void onFrame() { events += "f"; }
    void onError(UncaughtError& error) {
        events += "(" + error.message + ")";
        // Marks the error as dealt with by this listener.
        error.handled = true;
    }
};

}  // namespace

TEST(MainLoop, FrameRateIsConstantAndMissedFramesAreSkipped) {
    Stage stage(10, 10);
    Clock clock(Clock::manual);
    MainLoop loop(stage, clock);
    EventRecorder recorder;
    stage.enterFrame.add(recorder, &EventRecorder::onFrame);
    for (int ms = 0; ms < 1000; ++ms, clock.advance(1)) loop.step();
    // Each frame adds one letter, so the length of the string is the number of frames.
    EXPECT_EQ(recorder.events.size(), 30u);
    // Half a second would hold 15 frames, but two steps yield just one: missed frames aren't made
    // up for.
    clock.advance(500);
    loop.step();
    loop.step();
    EXPECT_EQ(recorder.events.size(), 31u);
    stage.frameRate = 24;
    for (int ms = 0; ms < 1000; ++ms, clock.advance(1)) loop.step();
    EXPECT_EQ(recorder.events.size(), 55u);
}

TEST(MainLoop, EachExceptionIsReportedOnceAndTheLoopContinues) {
    Stage stage(10, 10);
    Clock clock(Clock::manual);
    MainLoop loop(stage, clock);
    EventRecorder recorder;
    stage.enterFrame.add(recorder, &EventRecorder::onFrame);
    uncaughtError.add(recorder, &EventRecorder::onError);
    loop.eventTimers.timeout(0, [] { throw std::runtime_error("lost"); });
    // An int has no message to show, so a fixed text is reported in its place.
    loop.frameTimers.timeout(0, [] { throw 5; });
    loop.step();
    // The order shows that event timers run before frame timers, and both before enterFrame.
    // Neither exception prevents what comes after it.
    EXPECT_EQ(recorder.events, "(lost)(an exception of unknown type)f");
}

TEST(MainLoop, ALateEventTimerDoesntDelayItsNextCalls) {
    Stage stage(10, 10);
    Clock clock(Clock::manual);
    MainLoop loop(stage, clock);
    std::vector<int64_t> calls;
    loop.eventTimers.interval(25, [&] { calls.push_back(clock.now()); });
    for (const int pause : {30, 22, 60, 13}) {
        clock.advance(pause);
        loop.step();
    }
    // Calls are due at 25, 50, 75, 100 and 125. The one at 30 is late, yet the next comes at 52,
    // not at 55 or later. At 112 two are overdue but only one call is made, and 125 is on time
    // again.
    EXPECT_EQ(calls, (std::vector<int64_t>{30, 52, 112, 125}));
}
