/*
 * Checks how tweens move the properties of a display object when the frames are stepped by hand.
 * Each call of stepTweens is one frame, so the results don't depend on real time. Running tweens
 * are kept outside the fixture, which therefore has to stop them after each test.
 */
#include "display/tween.h"

#include <gtest/gtest.h>

#include "display/bitmap.h"

using namespace qor;

namespace {

struct TweenTest : testing::Test {
    // The tweens must end here, while the box and the counter they refer to still exist: members
    // are destroyed after this body.
    ~TweenTest() override {
        stopAllTweens();
        stepTweens();
        deleteReleased();
    }
    static void runFrames(int count) {
        for (int i = 0; i < count; ++i) stepTweens();
    }
    FilledRectangle box{10, 10, 0};
    int finishedCount = 0;
    TweenOptions linear(int delay = 0) {
        return {.ease = [](double t) { return t; }, .delay = delay, .done = [this] { ++finishedCount; }};
    }
};

constexpr Property X = &DisplayObject::x, Y = &DisplayObject::y, ALPHA = &DisplayObject::alpha;

}  // namespace

TEST_F(TweenTest, ReachesTheExactValueInTheLastFrame) {
    tween(box, 4, {{X, 10}}, linear());
    runFrames(1);
    EXPECT_DOUBLE_EQ(box.x, 2.5);
    runFrames(3);
    EXPECT_EQ(box.x, 10);
    EXPECT_EQ(finishedCount, 1);
    // It starts at 10, so 2.5 after half of the frames means three quarters of the way; a linear
    // tween would be at 5.
    tween(box, 4, {{X, 0}});
    runFrames(2);
    EXPECT_DOUBLE_EQ(box.x, 2.5);  // the default easing is fast at first
}

TEST_F(TweenTest, WithoutFramesItFinishesImmediately) {
    EXPECT_FALSE(tween(box, 0, {{X, 7}}, linear()));
    EXPECT_EQ(box.x, 7);
    EXPECT_EQ(finishedCount, 1);
}

TEST_F(TweenTest, ANewTweenReplacesAnOldOneOfTheSamePropertyAfterItsDelay) {
    tween(box, 10, {{X, 100}, {ALPHA, 0}}, linear());
    runFrames(1);
    int second = 0;
    TweenOptions options = linear(2);
    options.done = [&] { ++second; };
    tween(box, 4, {{X, 0}}, options);
    // The old tween still moves x during the delay, to 20 and 30. The new one starts from 30 and
    // is at 15 after two of its four frames.
    runFrames(2);
    EXPECT_DOUBLE_EQ(box.x, 30);
    runFrames(2);
    EXPECT_DOUBLE_EQ(box.x, 15);
    runFrames(10);
    EXPECT_EQ(box.x, 0);
    EXPECT_EQ(box.alpha, 0);
    EXPECT_EQ(finishedCount, 0);  // the replaced tween never calls `done`
    EXPECT_EQ(second, 1);
}

TEST_F(TweenTest, APingPongTweenRepeatsForwardsAndBackwards) {
    TweenOptions options = linear();
    options.pingPong = true;
    tween(box, 2, {{ALPHA, 0}}, options);
    // Frames 1 and 2 lead from 1 to 0, frame 3 goes back to 0.5, frame 4 to 1, and frames 5 and 6
    // to 0 again.
    runFrames(3);
    EXPECT_DOUBLE_EQ(box.alpha, 0.5);
    runFrames(1);
    EXPECT_DOUBLE_EQ(box.alpha, 1);
    runFrames(2);
    EXPECT_DOUBLE_EQ(box.alpha, 0);
}

TEST_F(TweenTest, DoneMayDestroyObjectsAndStopOtherTweens) {
    auto gone = std::make_unique<FilledRectangle>(1, 1, 0);
    tween(*gone, 5, {{X, 5}}, linear());
    TweenOptions options = linear();
    // Called while tweens are being stepped and the one of `gone` is unfinished, so the stepping
    // must bear that its tweens vanish and a new one is made.
    options.done = [&] {
        gone.reset();
        stopAllTweens();
        tween(box, 0, {{Y, 3}});
    };
    tween(box, 1, {{X, 5}}, options);
    runFrames(8);
    EXPECT_EQ(finishedCount, 0);
    EXPECT_EQ(box.y, 3);
}
