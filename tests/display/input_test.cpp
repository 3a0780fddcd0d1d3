/*
 * Checks how pointer, touch and key input reaches display objects. Input is fed into stage.input,
 * which finds the target and sends events from it through its parents to the stage. Panels and a
 * recorder on the stage append short symbols to one shared string, so a single comparison covers
 * which objects were notified and in which order. takeEvents() empties that string between steps.
 * Further tests look at hit testing, objects that move under a resting pointer, menus destroyed by
 * their own button, and keyboard focus.
 */
#include <gtest/gtest.h>

#include <functional>

#include "display/bitmap.h"
#include "display/stage.h"

using namespace qor;

namespace {

// Records its events as its name and a symbol: v press, ^ release, ! click, + enter, - leave, t touch, k key.
struct Panel : Container {
    Panel(std::string objectName, std::string& log, double width, double height)
        : events(log), area(width, height, 0xFFFFFFFF) {
        name = std::move(objectName);
        // With a width of 0 the panel stays without any visible area.
        if (width > 0) add(area);
        press.add(*this, &Panel::onPress);
        release.add(*this, &Panel::onRelease);
        click.add(*this, &Panel::onClick);
        enter.add(*this, &Panel::onEnter);
        Interactive::leave.add(*this, &Panel::onLeave);
        touchBegin.add(*this, &Panel::onTouch);
        keyDown.add(*this, &Panel::onKey);
    }
    void record(const char* what) { events += name + what + " "; }
    void onPress(PointerEvent&) { record("v"); }
    void onRelease(PointerEvent&) { record("^"); }
    void onClick(PointerEvent&) {
        record("!");
        // Called last, because the callback may destroy this panel; no member is used after it.
        if (clicked) clicked();
    }
    void onEnter(PointerEvent&) { record("+"); }
    void onLeave(PointerEvent&) { record("-"); }
    void onTouch(PointerEvent& event) { record(("t" + std::to_string(event.touchId)).c_str()); }
    void onKey(KeyEvent& event) {
        record("k");
        // Stops only at Enter, so other keys go on to the parents.
        event.propagationStopped = event.code == Key::ENTER;
    }
    std::string& events;
    FilledRectangle area;
    std::function<void()> clicked;
};

// Listens on the stage without being a display object. It shares its name with a struct in another
// test file, which the unnamed namespaces keep apart.
struct StageRecorder : Listener {
    explicit StageRecorder(Stage& stage, std::string& log) : events(log) {
        stage.press.add(*this, &StageRecorder::onPress);
        stage.release.add(*this, &StageRecorder::onRelease);
        stage.click.add(*this, &StageRecorder::onClick);
        stage.pointerLeft.add(*this, &StageRecorder::onPointerLeft);
        stage.keyDown.add(*this, &StageRecorder::onKey);
    }
    void onPress(PointerEvent&) { events += "Sv "; }
    void onRelease(PointerEvent&) { events += "S^ "; }
    void onClick(PointerEvent&) { events += "S! "; }
    // Not connected in the constructor; a test connects it to the `leave` signal of a menu that
    // gets destroyed.
    void onLeft(PointerEvent&) { events += "left "; }
    void onPointerLeft() { events += "gone "; }
    void onKey(KeyEvent&) { events += "Sk "; }
    std::string& events;
};

// The stage contains a menu "m" (100 x 100 pixels) with a button "b" (40 x 20 pixels at 10, 10).
struct InputTest : testing::Test {
    InputTest() {
        stage.add(menu);
        menu.add(button);
        button.x = button.y = 10;
    }
    std::string takeEvents() { return std::exchange(events, {}); }

    // Declared first, because the recorder and the panels below keep references to it, and members
    // are destroyed in reverse order.
    std::string events;
    Stage stage{200, 200};
    StageRecorder stageRecorder{stage, events};
    Panel menu{"m", events, 100, 100};
    Panel button{"b", events, 40, 20};
};

}  // namespace

TEST_F(InputTest, PressReleaseAndClickBubbleFromTheTargetToTheStage) {
    stage.input.touchBegin(3, {20, 20});
    stage.input.press({20, 20});  // the pointer wasn't moved there before, so `enter` is emitted, too
    // Enter goes from the outside in, menu before button, while press bubbles from the inside out.
    // The stage's recorder doesn't listen for touches, so only the panels log "t3".
    EXPECT_EQ(takeEvents(), "bt3 mt3 m+ b+ bv mv Sv ");
    menu.add(button);  // changing the order of children doesn't prevent the click
    // Another point, but still on the button, which covers x = 10 to 50 and y = 10 to 30. Release
    // passes through all levels before the click starts.
    stage.input.release({30, 25});
    EXPECT_EQ(takeEvents(), "b^ m^ S^ b! m! S! ");

    stage.input.press({20, 20});
    takeEvents();
    stage.input.release({80, 80});
    EXPECT_EQ(takeEvents(), "b- m^ S^ ");  // no click, because press and release have different targets
}

TEST_F(InputTest, OnlyTheFirstFingerMovesThePointer) {
    stage.input.press({20, 20}, true);
    stage.input.touchBegin(2, {150, 30});
    stage.input.touchMove(2, {160, 30});
    stage.input.touchEnd(2, {160, 30});
    // The second finger began, moved and ended elsewhere, but the pointer stays at the first one.
    EXPECT_EQ(stage.input.pointer().x, 20);
}

TEST_F(InputTest, AReleaseOutsideTheWindowGoesToTheStage) {
    stage.input.press({20, 20});
    takeEvents();
    stage.input.leaveWindow();  // ignored while the pointer is pressed
    EXPECT_EQ(takeEvents(), "");
    stage.input.release({-50, 20}, true);
    // The button is left before the menu, and the release reaches only the stage. The pointer
    // counts as gone only after the release.
    EXPECT_EQ(takeEvents(), "b- m- S^ gone ");
}

TEST_F(InputTest, ObjectsThatIgnoreThePointerLetItPassToObjectsBeneath) {
    Panel cover("c", events, 100, 100);
    // Added after the button and as large as the menu, so it lies on top of everything in it.
    menu.add(cover);
    const auto target = [&](double x, double y) { return stage.input.hitTest({x, y}).name; };
    EXPECT_EQ(target(20, 20), "c");
    cover.scaleX = 0;  // an object without width can't be hit
    EXPECT_EQ(target(20, 20), "b");
    cover.scaleX = 1;
    cover.pointerEnabled = false;
    EXPECT_EQ(target(20, 20), "b");
    EXPECT_EQ(target(80, 80), "m");
    // The children are skipped, but the point still counts as a hit on the menu itself.
    menu.childrenPointerEnabled = false;
    EXPECT_EQ(target(20, 20), "m");
    menu.pointerEnabled = false;
    EXPECT_EQ(&stage.input.hitTest({20, 20}), &stage);
    menu.pointerEnabled = menu.childrenPointerEnabled = true;

    // The mask's colour is fully transparent, but its shape still decides: (4, 4) lies within the
    // 5 x 5 pixels, (20, 20) doesn't.
    FilledRectangle hole(5, 5, 0);
    menu.setMask(&hole);
    EXPECT_EQ(target(4, 4), "m");
    EXPECT_EQ(&stage.input.hitTest({20, 20}), &stage);
}

TEST_F(InputTest, EnterAndLeaveAreEmittedWhenObjectsMoveUnderARestingPointer) {
    stage.input.move({20, 20});
    takeEvents();
    // The button now begins at x = 50, away from the pointer at 20. No move event follows, so
    // frame() has to notice the change.
    button.x = 50;
    stage.input.frame();
    EXPECT_EQ(takeEvents(), "b- ");
    stage.remove(menu);
    stage.input.frame();
    EXPECT_EQ(takeEvents(), "m- ");
}

TEST(InputTestWithDestruction, AClickMayDestroyTheMenuThatContainsTheButton) {
    std::string events;
    Stage stage(200, 200);
    StageRecorder stageRecorder(stage, events);
    Own<Panel> menu = make<Panel>("m", events, 100, 100);
    // The stage's recorder listens, because the destroyed menu can't record the event.
    menu->Interactive::leave.add(stageRecorder, &StageRecorder::onLeft);
    Panel& button = menu->addOwned(make<Panel>("b", events, 40, 20));
    stage.add(*menu);
    button.clicked = [&] { menu.reset(); };
    stage.input.press({5, 5});
    events.clear();
    stage.input.release({5, 5});
    // The click is delivered to the button, whose callback destroys the menu. Button and menu are
    // then left, the menu gets no click any more, and the event still arrives at the stage.
    EXPECT_EQ(events, "b^ m^ S^ b! b- left S! ");
    deleteReleased();
    // Another frame and a move check that the input keeps no reference to the destroyed objects.
    stage.input.frame();
    stage.input.move({6, 6});
    EXPECT_TRUE(stage.children().empty());
}

TEST_F(InputTest, KeyEventsBubbleFromTheFocusedObjectUntilStopped) {
    // Nothing has been focused yet, so the key goes to the stage.
    stage.input.keyDown('A');
    EXPECT_EQ(takeEvents(), "Sk ");
    stage.input.focus(&button);
    stage.input.keyDown('A');
    stage.input.keyDown(Key::ENTER);
    EXPECT_EQ(takeEvents(), "bk mk Sk bk ");
    // The focused button leaves the stage along with its menu, so the focus falls back to the
    // stage.
    stage.remove(menu);
    EXPECT_EQ(&stage.input.focused(), &stage);
}
