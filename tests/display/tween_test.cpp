#include "display/tween.h"

#include <gtest/gtest.h>

#include "display/bitmap.h"

using namespace qor;

namespace {

struct TweenTest : testing::Test {
    ~TweenTest() override {
        stopAllTweens();
        stepTweens();
        deleteReleased();
    }
    static void steps(int count) {
        for (int i = 0; i < count; ++i) stepTweens();
    }
    FilledRectangle box{10, 10, 0};
    int done = 0;
    TweenOptions linear(int delay = 0) {
        return {.ease = [](double t) { return t; }, .delay = delay, .done = [this] { ++done; }};
    }
};

constexpr Property X = &DisplayObject::x, Y = &DisplayObject::y, ALPHA = &DisplayObject::alpha;

}  // namespace

TEST_F(TweenTest, MovesInFramesAndEndsExactly) {
    tween(box, 4, {{X, 10}}, linear());
    steps(1);
    EXPECT_DOUBLE_EQ(box.x, 2.5);
    steps(3);
    EXPECT_EQ(box.x, 10);
    EXPECT_EQ(done, 1);
    tween(box, 4, {{X, 0}});
    steps(2);
    EXPECT_DOUBLE_EQ(box.x, 2.5);  // quick at first
}

TEST_F(TweenTest, WithoutFramesItIsDoneAtOnce) {
    EXPECT_FALSE(tween(box, 0, {{X, 7}}, linear()));
    EXPECT_EQ(box.x, 7);
    EXPECT_EQ(done, 1);
}

TEST_F(TweenTest, ANewOneTakesItsPropertiesOverWhenItsDelayHasPassed) {
    tween(box, 10, {{X, 100}, {ALPHA, 0}}, linear());
    steps(1);
    int second = 0;
    TweenOptions options = linear(2);
    options.done = [&] { ++second; };
    tween(box, 4, {{X, 0}}, options);
    steps(2);
    EXPECT_DOUBLE_EQ(box.x, 30);
    steps(2);
    EXPECT_DOUBLE_EQ(box.x, 15);
    steps(10);
    EXPECT_EQ(box.x, 0);
    EXPECT_EQ(box.alpha, 0);
    EXPECT_EQ(done, 0);  // the first one's end step is gone
    EXPECT_EQ(second, 1);
}

TEST_F(TweenTest, Swings) {
    TweenOptions swing = linear();
    swing.pingPong = true;
    tween(box, 2, {{ALPHA, 0}}, swing);
    steps(3);
    EXPECT_DOUBLE_EQ(box.alpha, 0.5);
    steps(1);
    EXPECT_DOUBLE_EQ(box.alpha, 1);
    steps(2);
    EXPECT_DOUBLE_EQ(box.alpha, 0);
}

TEST_F(TweenTest, EndsWithItsObjectAndMayEndOthersInItsEndStep) {
    auto gone = std::make_unique<FilledRectangle>(1, 1, 0);
    tween(*gone, 5, {{X, 5}}, linear());
    TweenOptions options = linear();
    options.done = [&] {
        gone.reset();
        stopAllTweens();
        tween(box, 0, {{Y, 3}});
    };
    tween(box, 1, {{X, 5}}, options);
    steps(8);
    EXPECT_EQ(done, 0);
    EXPECT_EQ(box.y, 3);
}
