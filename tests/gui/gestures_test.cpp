/*
 * Checks how pointer movements become scrolling, swipes, taps and drags. The scroll and swipe
 * objects are told only that a press began or ended and get the position from the stage, so each
 * test moves the simulated pointer first and calls them afterwards. The drag engine needs no
 * stage: it is fed with finger IDs and positions, and its updates pass the positions on to objects
 * that record their events.
 */
#include "gui/gestures.h"

#include "display/bitmap.h"
#include "gui/drag_engine.h"
#include "gui_fixture.h"

using namespace qor;

namespace {

struct Gestures : GuiTest {
    GlobalStage global{&stage};
};

struct Waypoint : IDraggable {
    void _dragPosition(int toX, int toY) override { at = {toX, toY}; }
    void dragStarted() override { events += "start "; }
    void dragEnded() override { events += "end "; }
    IntPoint at;
    std::string events;
};

}  // namespace

TEST_P(Gestures, ScrollingContinuesWithInertiaAfterAFastRelease) {
    const struct {
        int lastMovement;   // pixels in the last frame before the release
        int frames, total;  // duration and distance of the inertia
    } CASES[] = {{20, 0, 0}, {21, 15, 395}, {-30, 15, -395}, {50, 0, 0}, {60, 20, 1050}, {71, 30, 1305}};
    for (const auto& [last, count, total] : CASES) {
        SCOPED_TRACE(last);
        int way = 0, steps = 0;
        MouseGestoControler gesture(global, [&](IntPoint by) {
            way += by._x;
            ++steps;
        });
        press({300, 100});
        gesture._mouseDown();
        move({310, 100});
        frames(2);
        EXPECT_EQ(way, 10);
        // The sum is a double because braces don't allow the implicit conversion of an int
        // variable to the double that a Point holds.
        release({310.0 + last, 100});
        gesture._mouseUp();
        // Reset after the release, so that only the inertia is counted and not the drag before it.
        way = steps = 0;
        frames(40);
        EXPECT_EQ(steps, count);
        EXPECT_EQ(way, total);
        // `steps` isn't reset before this, so an unchanged count shows that a release without a
        // press starts no new inertia.
        gesture._mouseUp();  // the release of a press outside the scrolled area
        frames(1);
        EXPECT_EQ(steps, count);
    }
}

TEST_P(Gestures, ASwipeStartsInTheFourthFrameOfAPress) {
    HoldSwipeMouse swipe(global);
    std::string events;
    swipe.started = [&] { events += "start "; };
    // 9 lies outside the range from -1 to 1 that a swipe reports, so it shows that a callback
    // hasn't run yet.
    double x = 9, y = 9, endX = 9;
    swipe.progressed = [&](double toX, double toY) { x = toX, y = toY; };
    swipe.ended = [&](double toX, double) { endX = toX; };

    press({500, 300});
    swipe._mouseDown();
    move({600, 300});
    frames(3);
    swipe._mouseUp();
    frames(3);
    EXPECT_EQ(events, "");
    EXPECT_EQ(endX, 9);

    press({500, 300});
    swipe._mouseDown();
    frames(4);
    EXPECT_EQ(events, "start ");
    EXPECT_EQ(x, 0);
    // 89 pixels to the right are half of the full swipe, while 15 pixels upwards are too few to
    // count. The next movement, 400 pixels on both axes, is limited to -1 and 1.
    move({500 + 89, 300 - 15});
    frames();
    EXPECT_EQ(x, 0.5);
    EXPECT_EQ(y, 0);
    move({100, 700});
    frames();
    EXPECT_EQ(x, -1);
    EXPECT_EQ(y, 1);
    swipe._mouseUp();
    EXPECT_EQ(endX, -1);
}

TEST_P(Gestures, ATapMustBeReleasedCloseToThePress) {
    Container point;
    FilledRectangle ground(100, 100, 0xFFFFFFFF);
    point.add(ground);
    stage.add(point);
    // Never called below: it listens to the container for as long as it exists.
    const MouseTouchOnPlace tap(point, countClick);
    press({10, 10});
    // The limit applies to each axis separately: 34 pixels on both axes are a tap although the
    // direct distance is about 48, but 35 pixels on one axis are not.
    release({44, 44});
    EXPECT_EQ(clicks, 1);
    press({10, 10});
    release({45, 10});
    press({10, 10});
    release({200, 10});
    press({200, 10});
    release({10, 10});
    EXPECT_EQ(clicks, 1);
}

TEST(DragEngineTest, SeveralFingersDragAtOnceAndOnlyAfterTheDelay) {
    DragEngine engine;
    Waypoint one, other;
    engine._addDragObject(one, 1, {0, 0}, {5, 0}, 3);
    engine._addDragObject(other, 2, {0, 0});
    engine._addDragObject(one, 2, {0, 0});  // ignored: the first finger already drags this object
    EXPECT_EQ(engine._totalDragIDs(), 2);
    engine._update();
    EXPECT_EQ(one.events + other.events, "");  // neither finger has moved

    engine._startDragID(1, {10, 10});
    engine._startDragID(2, {50, 50});
    // The object without a delay follows at once. The one with a delay of 3 is still waiting after
    // three updates and starts in the fourth, at the finger's latest position plus its offset: 20
    // + 5 = 25.
    for (int i = 0; i < 3; ++i) engine._update();
    EXPECT_EQ(other.at, (IntPoint{50, 50}));
    EXPECT_EQ(one.events, "");
    engine._startDragID(1, {20, 10});  // doesn't restart the delay
    engine._update();
    EXPECT_EQ(one.events, "start ");
    EXPECT_EQ(one.at, (IntPoint{25, 10}));

    // The release itself moves the object to its final position; no further update is needed.
    engine._removeDragID(2, {60, 50});
    EXPECT_EQ(other.events, "start end ");
    EXPECT_EQ(other.at, (IntPoint{60, 50}));
    EXPECT_EQ(engine._totalDragIDs(), 1);
    engine._removeDraggalableObject(one);
    EXPECT_EQ(engine._totalDragIDs(), 0);
}

TEST(DragEngineTest, AReleaseFarFromThePressIsADragEvenBeforeTheDelay) {
    const struct {
        IntPoint released;
        const char* events;
    } CASES[] = {{{34, 34}, "end "}, {{35, 0}, "start end "}};
    for (const auto& [released, events] : CASES) {
        DragEngine engine;
        Waypoint point;
        engine._addDragObject(point, 0, {}, {0, -5}, 3);
        engine._update();
        engine._removeDragID(0, released);
        EXPECT_EQ(point.events, events);
        EXPECT_EQ(point.at, (point.events == "end " ? IntPoint() : IntPoint{35, -5}));
    }
}

TEST(DragEngineTest, DestroyedObjectsAreNoLongerDragged) {
    struct DestroyedWaypoint : Waypoint {
        void dragStarted() override { ADD_FAILURE(); }
        void dragEnded() override { ADD_FAILURE(); }
    };
    DragEngine engine;
    Own<Waypoint> point = make<DestroyedWaypoint>();
    engine._addDragObject(*point, 0, {});
    engine._startDragID(0, {7, 7});
    // The engine must forget the object by itself, since the update and the release that follow
    // would otherwise reach freed memory.
    point = nullptr;
    EXPECT_EQ(engine._totalDragIDs(), 0);
    engine._update();
    engine._removeDragID(0, {7, 7});
}

TEST(DragEngineTest, ADraggedObjectMayEndAllDrags) {
    struct EndingWaypoint : Waypoint {
        // Ends the drags while the engine is still going through them in its update. The first
        // object nevertheless gets its position, and the second, dragged by the same finger, is
        // told of the end without ever having started.
        void dragStarted() override { engine->_removeAllActualDrags(); }
        DragEngine* engine;
    } first;
    Waypoint second;
    DragEngine engine;
    first.engine = &engine;
    engine._addDragObject(first, 0, {});
    engine._addDragObject(second, 0, {});
    engine._startDragID(0, {7, 7});
    engine._update();
    EXPECT_EQ(first.at, (IntPoint{7, 7}));
    EXPECT_EQ(second.events, "end ");
}

INSTANTIATE_TEST_SUITE_P(MouseAndTouch, Gestures, testing::Bool());
