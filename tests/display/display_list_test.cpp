/*
 * Checks the tree of display objects and what the software renderer makes of it: drawing order,
 * stage signals, ownership, coordinates, masks, viewports and colour effects. The DisplayList
 * fixture has a small stage with a renderer, and at() draws the stage before it reads a pixel, so
 * a change to the tree shows up in the next call. StageRecorder instead writes signals to a shared
 * string, which makes their order comparable.
 */
#include <gtest/gtest.h>

#include <functional>
#include <string>

#include "base/errors.h"
#include "display/bitmap.h"
#include "display/software_renderer.h"

using namespace qor;

namespace {

constexpr uint32_t RED = 0xFFFF0000, GREEN = 0xFF00FF00, BLUE = 0xFF0000FF, WHITE = 0xFFFFFFFF,
                   BLACK = 0xFF000000;

// Appends "+name" when it enters the stage and "-name" when it leaves. The log is held by
// reference, so the string has to be declared before the recorders and outlive them.
struct StageRecorder : Container {
    StageRecorder(std::string objectName, std::string& log) : events(log) {
        name = std::move(objectName);
        addedToStage.add(*this, &StageRecorder::onAddedToStage);
        removedFromStage.add(*this, &StageRecorder::onRemovedFromStage);
    }
    void onAddedToStage() {
        events += "+" + name;
        // Runs after the event is logged, so a test can change the tree while the signal is still
        // being passed down.
        if (onAdded) onAdded();
    }
    void onRemovedFromStage() { events += "-" + name; }
    std::string& events;
    std::function<void()> onAdded;
};

struct DisplayList : testing::Test {
    // The renderer is built from the stage, so the stage has to be declared first.
    Stage stage{40, 30};
    SoftwareRenderer screen{stage};
    uint32_t at(int x, int y) {
        screen.draw();
        return screen.pixels().pixel(x, y);
    }
};

}  // namespace

TEST_F(DisplayList, LaterChildrenCoverEarlierOnesAndAddingAgainReordersThem) {
    FilledRectangle red(10, 10, RED), green(10, 10, GREEN), blue(10, 10, BLUE);
    stage.add(red);
    stage.add(green);
    // Index 0 is the back, so the order is blue, red, green and green stays on top.
    stage.add(blue, 0);
    EXPECT_EQ(at(5, 5), GREEN);
    stage.add(blue);
    EXPECT_EQ(at(5, 5), BLUE);
    // Blue is taken out before it is inserted at 1. Red, green, blue thus becomes red, blue,
    // green.
    stage.add(blue, 1);
    EXPECT_EQ(blue.index(), 1);
    EXPECT_EQ(green.index(), 2);
    stage.remove(green);
    EXPECT_EQ(at(5, 5), BLUE);
    EXPECT_THROW(stage.remove(green), ArgumentError);
    Container outer, inner;
    outer.add(inner);
    // An object can't be put into its own descendant, as that would close a cycle.
    EXPECT_THROW(inner.add(outer), ArgumentError);
}

TEST_F(DisplayList, AddingATreeNotifiesParentsBeforeTheirChildren) {
    std::string events;
    StageRecorder a("a", events), b("b", events), c("c", events);
    a.add(b);
    b.add(c);
    stage.add(a);
    stage.add(a);  // it is already a child, so no signal is emitted
    stage.remove(a);
    EXPECT_EQ(events, "+a+b+c-a-b-c");

    events.clear();
    StageRecorder late("late", events);
    // The tree changes while `a` is being announced. `c` is gone before its turn and gets no
    // signal, not even a removal; `late` is inserted before `b` and still has to be announced
    // exactly once.
    b.onAdded = [&] {
        b.remove(c);
        a.add(late, 0);
    };
    stage.add(a);
    EXPECT_EQ(events, "+a+b+late");
}

TEST_F(DisplayList, OwnedChildrenAreDestroyedWhenRemoved) {
    Container holder;
    stage.add(holder);
    const WeakRef<FilledRectangle> box = holder.addOwned(make<FilledRectangle>(5, 5, RED));
    EXPECT_EQ(at(2, 2), RED);
    holder.removeAll();
    // The owner held the box, so the weak reference is empty straight after removal, even before
    // deleteReleased() is called.
    EXPECT_FALSE(box);
    EXPECT_EQ(at(2, 2), BLACK);
    deleteReleased();
}

TEST_F(DisplayList, BoundsAndCoordinatesIncludeTheTransformsOfAllParents) {
    Container outer, inner;
    FilledRectangle box(10, 20, RED);
    stage.add(outer);
    outer.add(inner);
    inner.add(box);
    outer.x = 5;
    outer.scaleX = 2;
    inner.rotation = 90;
    box.x = 3;
    // The box covers x = 3 to 13 and y = 0 to 20. A turn by 90 degrees maps (x, y) to (-y, x),
    // which gives x = -20 to 0 and y = 3 to 13.
    EXPECT_EQ(inner.bounds(), (Rectangle{-20, 3, 20, 10}));
    EXPECT_EQ(outer.width(), 40);
    // Point (1, 2) is moved to (4, 2), turned to (-2, 4), then scaled and shifted by `outer` to
    // (-2 * 2 + 5, 4) = (1, 4).
    EXPECT_EQ(box.localToStage({1, 2}), (Point{1, 4}));
    EXPECT_EQ(box.stageToLocal({1, 4}), (Point{1, 2}));
    outer.resize(10, 5);
    EXPECT_EQ(outer.bounds().width, 10);
    EXPECT_EQ(outer.bounds().height, 5);
}

TEST_F(DisplayList, MasksAndViewportsLimitWhatIsVisible) {
    Container holder;
    FilledRectangle red(20, 20, RED), blue(20, 20, BLUE), hole(5, 5, WHITE);
    stage.add(holder);
    holder.add(red);
    holder.add(blue);
    stage.add(hole);
    // As a mask, `hole` isn't drawn itself but limits the holder to its shape. After the move and
    // the scaling below, that is x = 10 to 20 and y = 0 to 5.
    holder.setMask(&hole);
    hole.x = 10;
    hole.scaleX = 2;
    EXPECT_EQ(at(9, 2), BLACK);
    EXPECT_EQ(at(19, 4), BLUE);
    EXPECT_EQ(at(19, 5), BLACK);
    holder.setMask(nullptr);
    EXPECT_EQ(at(11, 1), WHITE);  // the object is no mask any more, so it is drawn
    stage.remove(hole);

    holder.viewport = Rectangle{15, 0, 10, 10};
    // The viewport's corner is shown at the holder's origin, so stage x = 4 shows content x = 19,
    // the last blue column. Content x = 20 is empty, yet the width is still that of the viewport.
    EXPECT_EQ(at(4, 4), BLUE);
    EXPECT_EQ(at(5, 4), BLACK);
    EXPECT_EQ(holder.width(), 10);
    holder.viewport.reset();

    holder.alpha = 0.5;
    EXPECT_EQ(
        at(5, 5),
        0xFF400080);  // both children are half transparent, so the red one is visible through the blue one
    // at() has just drawn the stage and nothing has changed since, so draw() has nothing to do and
    // returns false.
    EXPECT_FALSE(screen.draw());
}

TEST_F(DisplayList, BlendModesTintsAndFiltersChangeColours) {
    FilledRectangle ground(40, 30, 0xFF804020);
    FilledRectangle box(10, 10, 0xFF808080);
    stage.add(ground);
    stage.add(box);
    // Results for grey 0x80 over the ground 80 40 20. Add, for example, gives 0x100, 0xC0 and 0xA0
    // with the first limited to 0xFF; multiply halves each channel.
    const struct {
        Blend blend;
        uint32_t result;
    } cases[] = {{Blend::normal, 0xFF808080},
                 {Blend::add, 0xFFFFC0A0},
                 {Blend::lighten, 0xFF808080},
                 {Blend::multiply, 0xFF402010},
                 {Blend::overlay, 0xFF804020}};
    for (const auto& c : cases) {
        box.blend = c.blend;
        EXPECT_EQ(at(3, 3), c.result) << static_cast<int>(c.blend);
    }
    box.blend = Blend::normal;
    // Four factors, then four offsets: red 128 * 0.5 = 64, green 128 + 127 = 255, blue 128 - 128 =
    // 0.
    box.tint = {0.5f, 1, 1, 1, 0, 127, -128, 0};
    EXPECT_EQ(at(3, 3), 0xFF40FF00);
    box.tint = {};
    // Each row of five yields one channel: red 255, green 128, blue 2 * 128 - 56 = 200, and half
    // the alpha. Mixed equally with the ground 80 40 20 this gives C0 60 74.
    box.filter = ColorMatrix{0, 0, 0, 0, 255, 0, 1, 0, 0, 0, 0, 0, 2, 0, -56, 0, 0, 0, 0.5f, 0};
    EXPECT_EQ(at(3, 3), 0xFFC06074);
}

TEST_F(DisplayList, UnscaledPicturesAreDrawnAtWholePixels) {
    auto dot = std::make_shared<BitmapData>(2, 2, WHITE);
    Bitmap bitmap(dot);
    stage.add(bitmap);
    // Rounded to 5 for drawing, so the dot covers columns 5 and 6. Below, 3.4 becomes 3, while the
    // property itself keeps its fraction.
    bitmap.x = 4.5;
    EXPECT_EQ(at(4, 0), BLACK);
    EXPECT_EQ(at(6, 0), WHITE);
    bitmap.x = 3.4;
    EXPECT_EQ(at(3, 0), WHITE);
    EXPECT_EQ(at(5, 0), BLACK);
    EXPECT_EQ(bitmap.x, 3.4);
}
