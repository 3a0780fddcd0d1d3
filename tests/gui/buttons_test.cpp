/*
 * Simulates a mouse or a finger on four kinds of button and checks which picture each shows and
 * how often its callback ran. The callback is the fixture's counter, so the expected clicks are
 * running totals within a test. Image buttons are recognised by the name of their first child,
 * which equals the image's name; the clip button is checked by its frame number.
 */
#include "gui/menu_button.h"
#include "gui_fixture.h"

using namespace qor;

namespace {

// LOCKED names only one image, so a button in that state has no other picture for hovering or
// pressing.
const ButtonImages IMAGES{"key_up", "key_over", "key_down"}, LOCKED{"key_grey"};

struct Buttons : GuiTest {
    std::string shownImage(const Container& button) { return button.children()[0]->name; }
};

}  // namespace

TEST_P(Buttons, AClickIsAPressAndAReleaseOnTheButton) {
    Button button({IMAGES, LOCKED}, countClick);
    stage.add(button);
    EXPECT_EQ(shownImage(button), "key_up");
    press({10, 10});
    EXPECT_EQ(shownImage(button), "key_down");
    release({15, 15});
    EXPECT_EQ(clicks, 1);
    EXPECT_EQ(shownImage(button), "key_over");

    // A press that ends outside doesn't count, nor does a release whose press began outside, so
    // the total stays at 1.
    press({10, 10});
    move({200, 200});
    release({200, 200});
    EXPECT_EQ(shownImage(button), "key_up");
    press({200, 200});
    release({10, 10});
    EXPECT_EQ(clicks, 1);

    press({10, 10});
    move({200, 200});
    release({12, 12});  // the pointer was moved back to the button
    EXPECT_EQ(clicks, 2);

    button._setState(1);  // in this state, the picture doesn't change while the button is pressed
    press({10, 10});
    EXPECT_EQ(shownImage(button), "key_grey");
    release({10, 10});
    EXPECT_EQ(clicks, 3);
}

TEST_P(Buttons, AButtonRemovedWhilePressedIsNoLongerPressedWhenAddedAgain) {
    Button button({IMAGES}, countClick);
    stage.add(button);
    press({10, 10});
    stage.remove(button);
    release({10, 10});
    stage.add(button);
    EXPECT_EQ(shownImage(button), "key_up");
    EXPECT_EQ(clicks, 0);
}

TEST_P(Buttons, MenuButtonsShowTheirHoverImageUntilTheClick) {
    const MenuButtonStyle style{{{"key_up", "key_over"}, {"key_grey"}}, 12, {5, 5}};
    MenuButton button(style, "Play", countClick);
    stage.add(button);
    // The button may have no child for the hover image, which counts as fully transparent here.
    const auto hoverAlpha = [&] { return button.child("key_over") ? button.child("key_over")->alpha : 0; };

    move({10, 10});
    EXPECT_EQ(hoverAlpha(), 0);
    frames(3);
    EXPECT_GT(hoverAlpha(), 0);
    frames(4);
    EXPECT_EQ(hoverAlpha(), 1);
    // The hover image disappears after the click although the pointer is still on the button. Both
    // fades are over within 7 frames.
    click({10, 10});
    frames(7);
    EXPECT_EQ(hoverAlpha(), 0);

    button._disabled();
    EXPECT_EQ(shownImage(button), "key_grey");
    EXPECT_EQ(hoverAlpha(), 0);
    // The disabled look doesn't block the callback, so this click brings the total to 2.
    click({10, 10});
    EXPECT_EQ(clicks, 2);
}

TEST_P(Buttons, FlatButtonsCentreTheirCaption) {
    CustomButton button("Profile", 200, 30, countClick);
    stage.add(button);
    for (const char* text : {"Profile", "Match History"}) {
        button.setText(text);
        // Fetched again for each text as the last child. The button is 200 pixels wide, so the
        // middle of its caption belongs at 100, give or take a pixel.
        const Rectangle caption = button.children().back()->bounds();
        EXPECT_NEAR(caption.x + caption.width / 2, 100, 1);
    }
    button._setState(CustomButton::STYLE_DISABLED);
    EXPECT_EQ(button.alpha, 0.7);
    click({100, 15});
    EXPECT_EQ(clicks, 1);
}

TEST_P(Buttons, ClipButtonsIgnoreClicksWhenLockedOrSelected) {
    ClipButton button("switch", "Exit", countClick);
    stage.add(button);
    const Clip& clip = dynamic_cast<Clip&>(*button.children()[0]);
    EXPECT_EQ(dynamic_cast<TextField&>(*clip.child("_info")).text(), "Exit");
    move({10, 10});
    EXPECT_EQ(clip.frame(), 2);
    click({10, 10});
    button._setState(ClipButton::SELECTED);
    EXPECT_EQ(clip.frame(), 4);
    click({10, 10});
    EXPECT_EQ(clicks, 1);
    button._setState(ClipButton::NORMAL);
    click({10, 10});
    EXPECT_EQ(clicks, 2);
}

INSTANTIATE_TEST_SUITE_P(MouseAndTouch, Buttons, testing::Bool());
