#include "gui/menu_button.h"
#include "gui_fixture.h"

using namespace qor;

namespace {

const ButtonImages KEY{"key_up", "key_over", "key_down"}, LOCKED{"key_grey"};

struct Buttons : GuiTest {
    std::string seen(const Container& button) { return button.children()[0]->name; }
};

}  // namespace

TEST_P(Buttons, AClickIsAPressAndAReleaseOnTheButton) {
    Button button({KEY, LOCKED}, countClick);
    stage.add(button);
    EXPECT_EQ(seen(button), "key_up");
    press({10, 10});
    EXPECT_EQ(seen(button), "key_down");
    release({15, 15});
    EXPECT_EQ(clicks, 1);
    EXPECT_EQ(seen(button), "key_over");

    press({10, 10});
    move({200, 200});
    release({200, 200});
    EXPECT_EQ(seen(button), "key_up");
    press({200, 200});
    release({10, 10});
    EXPECT_EQ(clicks, 1);

    press({10, 10});
    move({200, 200});
    release({12, 12});  // it came back
    EXPECT_EQ(clicks, 2);

    button._setState(1);  // a state's single picture stands for all
    press({10, 10});
    EXPECT_EQ(seen(button), "key_grey");
    release({10, 10});
    EXPECT_EQ(clicks, 3);
}

TEST_P(Buttons, AButtonThatLeftWhileItWasHeldComesBackAtRest) {
    Button button({KEY}, countClick);
    stage.add(button);
    press({10, 10});
    stage.remove(button);
    release({10, 10});
    stage.add(button);
    EXPECT_EQ(seen(button), "key_up");
    EXPECT_EQ(clicks, 0);
}

TEST_P(Buttons, MenuButtonsGlowUnderThePointerUntilTheClick) {
    const MenuButtonStyle style{{{"key_up", "key_over"}, {"key_grey"}}, 12, {5, 5}};
    MenuButton button(style, "Play", countClick);
    stage.add(button);
    const auto glow = [&] { return button.child("key_over") ? button.child("key_over")->alpha : 0; };

    move({10, 10});
    EXPECT_EQ(glow(), 0);
    frames(3);
    EXPECT_GT(glow(), 0);
    frames(4);
    EXPECT_EQ(glow(), 1);
    click({10, 10});
    frames(7);
    EXPECT_EQ(glow(), 0);

    button._disabled();
    EXPECT_EQ(seen(button), "key_grey");
    EXPECT_EQ(glow(), 0);
    click({10, 10});
    EXPECT_EQ(clicks, 2);
}

TEST_P(Buttons, FlatButtonsKeepTheirCaptionInTheMiddle) {
    CustomButton button("Profile", 200, 30, countClick);
    stage.add(button);
    for (const char* text : {"Profile", "Match History"}) {
        button.setText(text);
        const Rectangle caption = button.children().back()->bounds();
        EXPECT_NEAR(caption.x + caption.width / 2, 100, 1);
    }
    button._setState(CustomButton::STYLE_DISABLED);
    EXPECT_EQ(button.alpha, 0.7);
    click({100, 15});
    EXPECT_EQ(clicks, 1);
}

TEST_P(Buttons, DrawingsWithFramesAreDeafWhenLockedOrChosen) {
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

INSTANTIATE_TEST_SUITE_P(Hands, Buttons, testing::Bool());
