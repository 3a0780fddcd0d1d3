/*
 * Tests a slider whose knob is dragged along a line, and a panel that slides out of an edge. Both
 * report through a callback with a position between 0 and 1, which the fixture collects in one
 * list; tests pass the same callback to their own sliders. The knob moves with the pointer, while
 * the panel moves by frames, so its tests must let these pass before they look at the result.
 */
#include "gui/hold_slider.h"
#include "gui/menu_parts.h"
#include "gui_fixture.h"

using namespace qor;

namespace {

// The slider's line goes from x = 290 to x = 788.
struct Sliders : GuiTest {
    Sliders() {
        stage.add(volume);
        volume.slider.moved = [this](double position) { reported.push_back(position); };
    }
    DragSliderGraphics volume{"volume", 0.5};
    std::vector<double> reported;
};

}  // namespace

TEST_P(Sliders, TheKnobFollowsThePointerButStaysOnItsLine) {
    // The knob is in the middle of the line, at 290 + 498 / 2 = 539, so this press grabs it.
    press({539, 20});
    move({600, 400});
    frames(40);
    // Without a third constructor argument, the slider reports only when the knob is released,
    // however many frames the drag lasts.
    EXPECT_TRUE(reported.empty());
    move({2000, 20});
    release({2000, 20});
    EXPECT_EQ(reported, std::vector<double>{1});
    move({300, 20});
    click({788, 20});
    EXPECT_EQ(volume.slider._getPosition(), 1);
    // The knob was already at the end of its line, so this click changes nothing and isn't
    // reported.
    EXPECT_EQ(reported.size(), 1u);

    click({290 + 249, 20});  // on the middle of the line
    EXPECT_EQ(reported, (std::vector<double>{1, 0.5}));
    volume.slider._setPosition(0.25);
    EXPECT_EQ(volume.slider._getPosition(), 0.25);
    // A position set by the program isn't reported, only one set by the pointer.
    EXPECT_EQ(reported.size(), 2u);
}

TEST_P(Sliders, ReportTheirPositionWhileDraggedIfAsked) {
    DragSliderGraphics followed("", 0, 4);
    followed.y = 100;
    followed.slider.moved = volume.slider.moved;
    stage.add(followed);
    press({290, 120});
    for (int i = 1; i <= 8; ++i) {
        // 49.8 pixels are a tenth of the line. With a report in every fourth frame, the first
        // comes at 0.4, and eight frames give two.
        move({290 + 49.8 * i, 120});
        frames();
    }
    ASSERT_EQ(reported.size(), 2u);
    EXPECT_NEAR(reported[0], 0.4, 1e-9);
    release({290 + 49.8 * 8, 120});
    EXPECT_EQ(reported.size(), 3u);  // the final position is always reported
    frames(8);
    EXPECT_EQ(reported.size(), 3u);
}

TEST_P(Sliders, RemovingASliderEndsTheDragOfItsKnob) {
    press({539, 20});
    stage.remove(volume);
    // The slider isn't on the stage and can't receive this release. If its removal hadn't ended
    // the drag, the knob would follow the pointer below.
    release({600, 20});
    stage.add(volume);
    move({700, 20});
    EXPECT_EQ(volume.slider._getPosition(), 0.5);
}

TEST_P(Sliders, PanelsSlideOutAtEachEdgeAndAreClickableOnlyWhereVisible) {
    const struct {
        HoldSlider::Side side;
        Point inside, outside;  // a point where the panel is visible, and one where it is hidden
    } CASES[] = {{HoldSlider::TYPE_LEFT, {460, 310}, {510, 310}},
                 {HoldSlider::TYPE_RIGHT, {510, 310}, {490, 310}},
                 {HoldSlider::TYPE_TOP, {510, 285}, {510, 310}},
                 {HoldSlider::TYPE_BOTTON, {510, 310}, {510, 290}}};
    for (const auto& [side, inside, outside] : CASES) {
        SCOPED_TRACE(side);
        clicks = 0;
        struct Panel : Container {
            explicit Panel(int& count) : clicks(count) {
                add(ground);
                click.add(*this, &Panel::onClick);
            }
            void onClick(PointerEvent&) { ++clicks; }
            // Refers to the fixture's counter, as a local struct has no access to the fixture's
            // members.
            int& clicks;
            FilledRectangle ground{60, 30, 0xFFFFFFFF};
        } panel(clicks);
        HoldSlider slider(panel, 60, 30, side);
        slider.x = 500;
        slider.y = 300;
        stage.add(slider);
        reported.clear();
        slider.ended = volume.slider.moved;

        click(inside);
        click(outside);
        EXPECT_EQ(clicks, 0);
        slider._slideProgress(1, 5);
        frames(2);
        EXPECT_TRUE(reported.empty());
        frames(3);
        click(inside);
        click(outside);
        EXPECT_EQ(clicks, 1);
        slider._slideProgress(0, 5);
        slider._slideProgress(0.5);  // replaces the previous slide, which doesn't call `ended`
        frames(6);
        // The slide to 0 was replaced before it ended, so no 0 appears between the two reports.
        EXPECT_EQ(reported, (std::vector<double>{1, 0.5}));
    }
}

TEST_P(Sliders, TheEndOfASlideMayDestroyTheSlider) {
    FilledRectangle panel(60, 30, 0xFFFFFFFF);
    Own<HoldSlider> slider = make<HoldSlider>(panel, 60, 30, HoldSlider::TYPE_LEFT);
    slider->ended = [&](double) { slider.reset(); };
    slider->_slideProgress(1, 2);
    frames(3);
    // The slider doesn't own its panel: the panel survives, is detached, and can be put into the
    // next slider.
    EXPECT_EQ(panel.parent(), nullptr);

    slider = make<HoldSlider>(panel, 60, 30, HoldSlider::TYPE_LEFT);
    slider->ended = volume.slider.moved;
    slider->_slideProgress(1, 2);
    // A slider destroyed in the middle of a slide must stop it without calling `ended`.
    slider.reset();
    frames(3);
    EXPECT_TRUE(reported.empty());
}

INSTANTIATE_TEST_SUITE_P(MouseAndTouch, Sliders, testing::Bool());
