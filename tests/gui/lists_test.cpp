/*
 * Tests the scrolling lists: a list of items, a text log that follows its newest line, and a table
 * that is drawn and compared pixel by pixel. The item list is built by the fixture with 1000 lines
 * and reports clicks into a string, so that both their kind and their order can be compared.
 * Offsets are in pixels from the top of the content, and the list creates its lines through a
 * callback when they come into view.
 */
#include "display/software_renderer.h"
#include "gui/lists/item_slider.h"
#include "gui/lists/table_layout.h"
#include "gui/lists/text_lines.h"
#include "gui_fixture.h"

using namespace qor;

namespace {

constexpr double WIDTH = 300, HEIGHT = 210, LINE = 40;

struct Lists : GuiTest {
    struct Line : GItemLineRenderer {
        explicit Line(int item) {
            // The name is the item's number, by which `line` finds it among the children. An item
            // that is out of view has no line, and `line` returns null.
            name = std::to_string(item);
            addOwned(make<FilledRectangle>(WIDTH, LINE - 1, 0xFF000000));
        }
        void _setState(State to) override { state = to; }
        State state = NORMAL;
    };

    Lists() {
        stage.add(list);
        list.clicked = [this](int item) { events += "click " + std::to_string(item) + " "; };
        list.doubleClicked = [this](int item) { events += "double " + std::to_string(item) + " "; };
        list._setItems(1000);
    }
    const Line* line(int item) const {
        return dynamic_cast<const Line*>(list.content.child(std::to_string(item)));
    }

    GItemSlider list{WIDTH, HEIGHT, LINE, [](int item) { return make<Line>(item); }, true};
    std::string events;
};

}  // namespace

TEST_P(Lists, DraggingInertiaAndTheWheelScrollWithinTheList) {
    press({100, 100});
    move({100, 60});
    frames();
    EXPECT_EQ(list.offset(), 40);
    move({100, 30});
    release({100, 30});  // in motion, so the list continues with inertia
    frames(60);
    // 40 pixels come from the drag up to the first frame; the rest of the movement and the inertia
    // add 490.
    EXPECT_EQ(list.offset(), 40 + 490);
    EXPECT_EQ(events, "");

    stage.input.wheel(-1);
    frames(20);
    // One step of the wheel scrolls by a third of the list's height: 530 - 70 = 460.
    EXPECT_EQ(list.offset(), 530 - HEIGHT / 3);
    stage.input.wheel(-100);
    frames(60);
    EXPECT_EQ(list.offset(), 0);
    stage.input.wheel(10000);
    frames(60);
    // The last line ends at the lower edge of the list: 40000 - 210 = 39790.
    EXPECT_EQ(list.offset(), 1000 * LINE - HEIGHT);

    // Two lines are 80 pixels high and fit into the list, so the old offset is dropped and the
    // wheel has no effect.
    list._setItems(2);
    EXPECT_EQ(list.offset(), 0);
    stage.input.wheel(1);
    frames(5);
    EXPECT_EQ(list.offset(), 0);
}

TEST_P(Lists, OnlyVisibleLinesExist) {
    list._goToItem(500);
    // 210 pixels hold five lines of 40 and a part of a sixth.
    EXPECT_EQ(list.content.children().size(), 6u);
    EXPECT_EQ(line(500)->y, 500 * LINE);
    EXPECT_EQ(line(499), nullptr);

    list._select(503);
    // Scrolling away destroys the line of item 503, so the list itself must remember the selection
    // and apply it to the new line.
    list._goToItem(0);
    list._goToItem(503);
    EXPECT_EQ(line(503)->state, Line::SELECTED);
}

TEST_P(Lists, TapsAreDistinguishedFromDragsAndLongPresses) {
    const struct {
        const char* what;
        int framesHeld, distance, framesBetween;  // for two taps, which are `distance` pixels apart
        const char* events;
    } CASES[] = {
        {"two single taps", 2, 5, 10, "click 1 click 1 "},
        {"a double tap", 2, 5, 3, "click 1 double 1 "},
        {"two long presses", 9, 0, 10, ""},
        {"two drags", 2, 25, 10, ""},
        {"two short drags to the next line", 2, 15, 10, ""},
    };
    for (const auto& each : CASES) {
        SCOPED_TRACE(each.what);
        events.clear();
        // Four lines are 160 pixels high and can't scroll, so both taps hit the same item even if
        // the first was a drag.
        list._setItems(4);
        for (int tap = 0; tap < 2; ++tap) {
            // Each tap is pressed here and released `distance` pixels further down. Item 1 covers
            // y = 40 to 80: from 50, even 25 pixels stay on it, while 15 pixels from 70 end at 85,
            // on item 2.
            const Point at{100, each.distance == 15 ? 70.0 : 50.0};
            press(at);
            frames(each.framesHeld);
            release({at.x, at.y + each.distance});
            frames(each.framesBetween);
        }
        EXPECT_EQ(events, each.events);
    }
}

TEST_P(Lists, DraggingTheScrollBarScrollsTheList) {
    list._setItems(10);
    press({WIDTH - 7, 50});  // on the scroll bar's thumb, which is 110 pixels high
    move({WIDTH - 7, 60});
    frames();
    // The content is 400 pixels high, so the offset can reach 190 while the thumb can move by
    // about 100. 10 pixels of the thumb are therefore about 19 pixels of the list.
    EXPECT_NEAR(list.offset(), 19, 0.1);
    move({WIDTH + 50, 500});
    frames();
    EXPECT_EQ(list.offset(), 190);
    release({WIDTH + 50, 500});
    move({WIDTH - 7, 50});
    frames();
    EXPECT_EQ(list.offset(), 190);
}

TEST_P(Lists, NewMessagesScrollOnlyIfThePlayerIsNotReadingOlderOnes) {
    for (const TextLines::Newest newest : {TextLines::FIRST, TextLines::LAST}) {
        TextLines chat(300, 100, 12, newest);
        stage.add(chat);
        const auto shown = [&chat] {
            std::string texts;
            for (const DisplayObject* line : chat.content.children())
                texts += dynamic_cast<const TextField&>(*line).text() + " ";
            return texts;
        };
        for (int i = 0; i < 300; ++i) chat._addLine(std::to_string(i));
        stage.enterFrame();
        EXPECT_NE(shown().find("299"), std::string::npos);
        EXPECT_LT(chat.content.children().size(), 10u);

        // Far from both ends: fewer than 10 lines fill the height of 100, so 300 lines are more
        // than 3000 pixels high.
        chat.scrollTo(1000);
        const std::string read = shown();
        for (int i = 0; i < 5; ++i) chat._addLine("new");
        stage.enterFrame();
        // The same lines must stay in view whether new ones are added above or below them.
        EXPECT_EQ(shown(), read);
    }
}

// If all messages were added at once, 200 of the longest would freeze the game for half a minute.
TEST_P(Lists, LongMessagesAreAddedOnePerFrame) {
    TextLines chat(300, 100, 12, TextLines::LAST);
    stage.add(chat);
    double before = 0;
    for (int i = 0; i < 3; ++i) chat._addLine(std::string(10000, 'x'));
    for (int i = 0; i < 3; ++i) {
        stage.enterFrame();
        // The view follows the newest line at the bottom, so a growing offset shows that another
        // message was added in this frame.
        EXPECT_GT(chat.offset(), before);
        before = chat.offset();
    }
}

TEST_P(Lists, PanelsHaveACutCornerAndTableLinesAlternateColours) {
    stage.removeAll();
    stage.backgroundColor = 0xFF123456;
    TableLayout table(
        {100, 50, {{}, {}}, {{._backgroundColor = 0xFF00FF00}, {._backgroundColor = 0xFF0000FF}}},
        {100, 50, {{}}, {{}}});
    stage.add(table);
    table._addTitle("Match detail");
    table._addLine({"Winner:"});
    table._addLine({"Map:", "Desert"});
    SoftwareRenderer screen(stage);
    screen.draw();
    const struct {
        int x, y;
        uint32_t color;
    } PIXELS[] = {{50, 0, 0xFF74737C}, {0, 25, 0xFF403E4C},  {50, 49, 0xFF8E7A7C}, {99, 20, 0xFF5F5257},
                  {3, 45, 0xFF171422}, {98, 48, 0xFF123456}, {3, 96, 0xFF0000FF},  {3, 147, 0xFF00FF00}};
    for (const auto& [x, y, color] : PIXELS) EXPECT_EQ(screen.pixels().pixel(x, y), color) << x << " " << y;
}

INSTANTIATE_TEST_SUITE_P(MouseAndTouch, Lists, testing::Bool());
