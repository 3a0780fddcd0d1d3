#include <gtest/gtest.h>

#include <functional>

#include "display/bitmap.h"
#include "display/stage.h"

using namespace qor;

namespace {

// Writes down what it hears, in short: its name and the event.
struct Panel : Container {
    Panel(std::string called, std::string& into, double width, double height)
        : heard(into), ground(width, height, 0xFFFFFFFF) {
        name = std::move(called);
        if (width > 0) add(ground);
        press.add(*this, &Panel::onPress);
        release.add(*this, &Panel::onRelease);
        click.add(*this, &Panel::onClick);
        enter.add(*this, &Panel::onEnter);
        Interactive::leave.add(*this, &Panel::onLeave);
        touchBegin.add(*this, &Panel::onTouch);
        keyDown.add(*this, &Panel::onKey);
    }
    void note(const char* what) { heard += name + what + " "; }
    void onPress(PointerEvent&) { note("v"); }
    void onRelease(PointerEvent&) { note("^"); }
    void onClick(PointerEvent&) {
        note("!");
        if (clicked) clicked();
    }
    void onEnter(PointerEvent&) { note("+"); }
    void onLeave(PointerEvent&) { note("-"); }
    void onTouch(PointerEvent& event) { note(("t" + std::to_string(event.touchId)).c_str()); }
    void onKey(KeyEvent& event) {
        note("k");
        event.propagationStopped = event.code == Key::ENTER;
    }
    std::string& heard;
    FilledRectangle ground;
    std::function<void()> clicked;
};

struct StageEar : Listener {
    explicit StageEar(Stage& stage, std::string& into) : heard(into) {
        stage.press.add(*this, &StageEar::onPress);
        stage.release.add(*this, &StageEar::onRelease);
        stage.click.add(*this, &StageEar::onClick);
        stage.pointerLeft.add(*this, &StageEar::onGone);
        stage.keyDown.add(*this, &StageEar::onKey);
    }
    void onPress(PointerEvent&) { heard += "Sv "; }
    void onRelease(PointerEvent&) { heard += "S^ "; }
    void onClick(PointerEvent&) { heard += "S! "; }
    void onLeft(PointerEvent&) { heard += "left "; }
    void onGone() { heard += "gone "; }
    void onKey(KeyEvent&) { heard += "Sk "; }
    std::string& heard;
};

// A menu (100 x 100) with a button (40 x 20 at 10, 10) in it.
struct InputTest : testing::Test {
    InputTest() {
        stage.add(menu);
        menu.add(button);
        button.x = button.y = 10;
    }
    std::string take() { return std::exchange(heard, {}); }

    std::string heard;
    Stage stage{200, 200};
    StageEar ear{stage, heard};
    Panel menu{"m", heard, 100, 100};
    Panel button{"b", heard, 40, 20};
};

}  // namespace

TEST_F(InputTest, PressReleaseAndClickGoFromTheTargetToTheStage) {
    stage.input.touchBegin(3, {20, 20});
    stage.input.press({20, 20});  // without a move before: enter comes first, outer ones first
    EXPECT_EQ(take(), "bt3 mt3 m+ b+ bv mv Sv ");
    menu.add(button);  // bringing it to the top doesn't matter
    stage.input.release({30, 25});
    EXPECT_EQ(take(), "b^ m^ S^ b! m! S! ");

    stage.input.press({20, 20});
    take();
    stage.input.release({80, 80});
    EXPECT_EQ(take(), "b- m^ S^ ");  // no click: another target
}

TEST_F(InputTest, OtherFingersDontMoveThePointer) {
    stage.input.press({20, 20}, true);
    stage.input.touchBegin(2, {150, 30});
    stage.input.touchMove(2, {160, 30});
    stage.input.touchEnd(2, {160, 30});
    EXPECT_EQ(stage.input.pointer().x, 20);
}

TEST_F(InputTest, DragOutOfTheWindowEndsAtTheStage) {
    stage.input.press({20, 20});
    take();
    stage.input.leaveWindow();  // the pointer is held while it is pressed
    EXPECT_EQ(take(), "");
    stage.input.release({-50, 20}, true);
    EXPECT_EQ(take(), "b- m- S^ gone ");
}

TEST_F(InputTest, DeafObjectsLetTheOnesBeneathHaveThePointer) {
    Panel cover("c", heard, 100, 100);
    menu.add(cover);
    const auto target = [&](double x, double y) { return stage.input.hitTest({x, y}).name; };
    EXPECT_EQ(target(20, 20), "c");
    cover.scaleX = 0;  // a bar that is still empty
    EXPECT_EQ(target(20, 20), "b");
    cover.scaleX = 1;
    cover.pointerEnabled = false;
    EXPECT_EQ(target(20, 20), "b");
    EXPECT_EQ(target(80, 80), "m");
    menu.childrenPointerEnabled = false;
    EXPECT_EQ(target(20, 20), "m");
    menu.pointerEnabled = false;
    EXPECT_EQ(&stage.input.hitTest({20, 20}), &stage);
    menu.pointerEnabled = menu.childrenPointerEnabled = true;

    FilledRectangle hole(5, 5, 0);
    menu.setMask(&hole);
    EXPECT_EQ(target(4, 4), "m");
    EXPECT_EQ(&stage.input.hitTest({20, 20}), &stage);
}

TEST_F(InputTest, PicturesThatMoveUnderARestingPointerAreLeftAndEntered) {
    stage.input.move({20, 20});
    take();
    button.x = 50;
    stage.input.frame();
    EXPECT_EQ(take(), "b- ");
    stage.remove(menu);
    stage.input.frame();
    EXPECT_EQ(take(), "m- ");
}

TEST(InputFreeing, AClickMayRemoveTheWholeTreeInWhichItsButtonStands) {
    std::string heard;
    Stage stage(200, 200);
    StageEar ear(stage, heard);
    Own<Panel> menu = make<Panel>("m", heard, 100, 100);
    menu->Interactive::leave.add(ear, &StageEar::onLeft);  // it can't hear it itself any more
    Panel& button = menu->addOwned(make<Panel>("b", heard, 40, 20));
    stage.add(*menu);
    button.clicked = [&] { menu.reset(); };
    stage.input.press({5, 5});
    heard.clear();
    stage.input.release({5, 5});
    EXPECT_EQ(heard, "b^ m^ S^ b! b- left S! ");
    deleteReleased();
    stage.input.frame();
    stage.input.move({6, 6});
    EXPECT_TRUE(stage.children().empty());
}

TEST_F(InputTest, KeysGoToTheFocusAndUpwardUntilStopped) {
    stage.input.keyDown('A');
    EXPECT_EQ(take(), "Sk ");
    stage.input.focus(&button);
    stage.input.keyDown('A');
    stage.input.keyDown(Key::ENTER);
    EXPECT_EQ(take(), "bk mk Sk bk ");
    stage.remove(menu);
    EXPECT_EQ(&stage.input.focused(), &stage);
}
