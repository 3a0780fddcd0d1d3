/*
 * Loads symbols from a folder of test data and checks their frames, named parts, bounds and
 * pixels. The fixture redirects the symbol folder and collects log texts, and at() draws the stage
 * before reading a pixel. Clips start at frame 1 and advance with the stage's enterFrame signal,
 * so playback is tested by emitting that signal by hand.
 */
#include "display/symbol.h"

#include <gtest/gtest.h>

#include "base/log.h"
#include "display/software_renderer.h"

using namespace qor;

namespace {

struct SymbolTest : testing::Test {
    SymbolTest() {
        // The path is relative, so the tests have to be started from the folder that contains
        // "tests".
        setSymbolFolder("tests/display/data");
        addLogTarget(LogLevel::debug, [this](const LogEvent& event) { logged += event.text; });
    }
    ~SymbolTest() override {
        // The log target uses this fixture's members, so it has to go before they do. The folder
        // is a global setting and is reset, too.
        removeLogTargets();
        setSymbolFolder();
    }
    uint32_t at(int x, int y) {
        screen.draw();
        return screen.pixels().pixel(x, y);
    }
    Stage stage{120, 80};
    SoftwareRenderer screen{stage};
    std::string logged;
};

}  // namespace

TEST_F(SymbolTest, SheetsHaveFramesAndAnOrigin) {
    const Own<Clip> dot = makeSymbol("dot");
    stage.add(*dot);
    dot->x = dot->y = 10;
    EXPECT_EQ(dot->frameCount(), 3);
    // The clip stands at (10, 10), but its picture begins at (8, 9), so the origin lies 2 pixels
    // from the left and 1 from the top.
    EXPECT_EQ(dot->bounds(), (Rectangle{8, 9, 4, 4}));
    EXPECT_EQ(at(8, 9), 0xFFFF0000);
    // Numbers beyond the end are limited to the last frame.
    dot->showFrame(7);
    EXPECT_EQ(dot->frame(), 3);
    EXPECT_EQ(at(11, 12), 0xFF0000FF);

    // Starts at frame 2 without repeating: the first signal leads to frame 3, the second changes
    // nothing. By default, as below, playing goes on at frame 1.
    dot->play(2, false);
    stage.enterFrame();
    EXPECT_EQ(dot->frame(), 3);
    stage.enterFrame();
    EXPECT_EQ(dot->frame(), 3);
    dot->play(3);
    stage.enterFrame();
    EXPECT_EQ(dot->frame(), 1);
}

TEST_F(SymbolTest, SvgSymbolsHaveNamedPartsAndFrames) {
    const Own<Clip> lamp = makeSymbol("lamp");
    stage.add(*lamp);
    EXPECT_EQ(lamp->frameCount(), 2);
    EXPECT_EQ(lamp->bounds(), (Rectangle{0, 0, 100, 60}));
    // This part exists only in the second frame, so it can't be found yet.
    EXPECT_EQ(lamp->child("_spark"), nullptr);
    DisplayObject& knob = *lamp->child("_knob");
    EXPECT_EQ(knob.bounds(), (Rectangle{60, 20, 20, 20}));
    EXPECT_EQ(at(57, 30), 0xFF203040);

    lamp->showFrame(2);
    // A part that occurs in both frames stays the same object and only changes its shape, so
    // references to it remain valid.
    EXPECT_EQ(lamp->child("_knob"), &knob);
    EXPECT_EQ(knob.bounds(), (Rectangle{55, 15, 30, 30}));
    DisplayObject& spark = *lamp->child("_spark");
    EXPECT_LT(spark.index(), knob.index());
    EXPECT_EQ(spark.bounds(), (Rectangle{26, 26, 8, 8}));
    // The knob now begins at x = 55 and covers this pixel, which showed the background while the
    // knob began at 60.
    EXPECT_EQ(at(57, 30), 0xFF80FF80);
    EXPECT_EQ(at(33, 33), 0xFFFFFFFF);

    lamp->remove(knob);  // showFrame() doesn't add removed parts again
    lamp->showFrame(1);
    // The knob would cover x = 60 to 80 in this frame, so the background is visible only because
    // it stays removed.
    EXPECT_EQ(at(70, 30), 0xFF203040);
}

TEST_F(SymbolTest, SvgSymbolsShowPicturesFromTheFolderBesideThem) {
    const Own<Clip> flag = makeSymbol("flag");
    stage.add(*flag);
    EXPECT_EQ(flag->bounds(), (Rectangle{10, 5, 4, 3}));
    EXPECT_EQ(at(10, 5), 0xFFFF0000);
    EXPECT_EQ(at(13, 7), 0xFF00FF00);
}

TEST_F(SymbolTest, MissingAndBrokenSymbolsAreLoggedAndShownAsAPinkBox) {
    for (const char* name : {"nowhere", "broken"}) {
        // Cleared for each name, so that the second one can't be satisfied by the message for the
        // first.
        logged.clear();
        const Own<Clip> missing = makeSymbol(name);
        stage.add(*missing);
        EXPECT_EQ(at(16, 2), 0xFFFF40C0);
        EXPECT_NE(logged.find(name), std::string::npos) << logged;
        stage.remove(*missing);
    }
}
