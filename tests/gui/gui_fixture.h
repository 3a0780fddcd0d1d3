/*
 * Gives the GUI tests a stage whose input and time move only when a test says so.
 */
#pragma once

#include <gtest/gtest.h>

#include "display/stage.h"
#include "display/symbol.h"
#include "display/tween.h"

namespace qor {

// A stage with simulated input. The test's parameter is true for touch input and false for a mouse.
struct GuiTest : testing::TestWithParam<bool> {
    GuiTest() { setSymbolFolder("tests/gui/data"); }
    ~GuiTest() override {
        // Tweens aren't owned by the stage, so those still running would go on in the next test.
        stopAllTweens();
        setSymbolFolder();
    }

    void press(Point at) {
        // A finger produces the touch event first and then the same pointer event as a mouse, so
        // the tests expect equal results for both.
        if (GetParam()) stage.input.touchBegin(1, at);
        stage.input.press(at);
    }
    void move(Point to) {
        if (GetParam()) stage.input.touchMove(1, to);
        stage.input.move(to);
    }
    void release(Point at) {
        if (GetParam()) stage.input.touchEnd(1, at);
        stage.input.release(at);
    }
    void click(Point at) {
        press(at);
        release(at);
    }
    void frames(int count = 1) {
        for (int i = 0; i < count; ++i) {
            stage.enterFrame();
            stepTweens();
            stage.input.frame();
            deleteReleased();
        }
    }

    Stage stage{1024, 768};
    int clicks = 0;
    const std::function<void()> countClick = [this] { ++clicks; };
};

}  // namespace qor
