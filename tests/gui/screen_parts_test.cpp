/*
 * Checks where parts of the screen are placed for several stage sizes, that input fields take
 * text, and that GUI objects survive being destroyed by their own callbacks. The positions depend
 * on a layout that `SettingsMaster` derives from the stage and keeps in static state, so it must
 * be initialised after the size is set and before the parts are created.
 */
#include "display/settings.h"
#include "gui/component.h"
#include "gui/lists/item_slider.h"
#include "gui/menu_button.h"
#include "gui/menu_parts.h"
#include "gui_fixture.h"

using namespace qor;

namespace {

struct ScreenParts : GuiTest {
    // The screen type is static and would otherwise carry the last layout into the next test.
    ~ScreenParts() override { SettingsMaster::_screenType = ScreenType::_1024x768; }
};

}  // namespace

TEST_P(ScreenParts, ArePlacedCorrectlyInEachLayout) {
    const struct {
        int width, height;
        Point infoBox, chatButton, tooltip, title;
    } LAYOUTS[] = {{1024, 768, {331, 595}, {886, 0}, {681, 627}, {114, 112}},
                   {1024, 600, {331, 427}, {886, 0}, {681, 459}, {114, 73}},
                   {1024, 912, {331, 481}, {886, 0}, {681, 510}, {114, 112}},
                   {1280, 752, {331, 560}, {1142, 0}, {681, 591}, {242, 112}}};
    for (const auto& layout : LAYOUTS) {
        SCOPED_TRACE(std::to_string(layout.width) + "x" + std::to_string(layout.height));
        stage.setSize(layout.width, layout.height);
        SettingsMaster::_init(stage);
        const auto isClickableAt = [&](const AnchorPerLayout& place, Point at) {
            clicks = 0;
            Component part(place);
            Button button({{"key_up"}}, countClick);
            part.add(button);
            stage.add(part);
            click({at.x + 1, at.y + 1});
            // This click is two pixels further left and must miss. Exactly one hit therefore shows
            // that the left edge of the button is at the expected x.
            click({at.x - 1, at.y + 1});
            return clicks == 1;
        };
        EXPECT_TRUE(isClickableAt(CSSDatabase::_infoBoxCSS, layout.infoBox));
        EXPECT_TRUE(isClickableAt(CSSDatabase::_instantMassangerChatButton, layout.chatButton));
        EXPECT_TRUE(isClickableAt(CSSDatabase::_infoPanelProductionCSS, layout.tooltip));

        TitleSlider title(makeSymbol("key_up"));
        title._fadeIn();
        frames(10);
        EXPECT_EQ((Point{title.x, title.y}), layout.title);
    }
}

TEST_P(ScreenParts, KeepTheirDistanceToTheEdgesWhenTheStageIsResized) {
    Component box(CSSDatabase::_infoBoxCSS);
    stage.add(box);
    stage.setSize(1024, 912);
    // Only the size changes here, not the layout, so the box moves down by the added height: 595 +
    // 144 = 739. That differs from the 481 of the layout made for this size.
    EXPECT_EQ(box.y, 739);
    stage.remove(box);
    // The box isn't on the stage during this change, so it must be placed anew when it is added.
    stage.setSize(1024, 768);
    stage.add(box);
    EXPECT_EQ(box.y, 595);
}

TEST_P(ScreenParts, InputFieldsWorkWhileTheyShowAnAlert) {
    FormTextField name("Game name", "game name is empty"), password("Password", "", true);
    password.y = 50;
    stage.add(name);
    stage.add(password);
    name._styleAlert();
    click({500, 18});  // the alert covers the field but lets clicks pass
    stage.input.type("Ann's game");
    EXPECT_EQ(name.input.text(), "Ann's game");
    click({500, 68});
    stage.input.type("0123456789abcdefXYZ");
    // The password field keeps the first 16 characters and drops the rest.
    EXPECT_EQ(password.input.text(), "0123456789abcdef");
}

// Builds with sanitizers detect if the objects access freed memory here.
TEST_P(ScreenParts, MayBeDestroyedInTheirOwnEvents) {
    Own<Container> screen;
    const std::function<void()> leave = [&] {
        // Counted first, because the reset destroys the object whose callback is still running.
        ++clicks;
        screen.reset();
    };
    const auto leaveAt = [&](double) { leave(); };
    const std::function<Own<Container>()> MAKERS[] = {
        [&] {
            // The vector's type is written out because a template such as `make` can't deduce it
            // from braces.
            return make<Button>(std::vector<ButtonImages>{{"key_up", "key_over", "key_down"}}, leave);
        },
        [&] {
            return make<MenuButton>(MenuButtonStyle{{{"key_up", "key_over"}}, 12, {}}, "Play", leave);
        },
        [&] { return make<CustomButton>("Play", 100, 100, leave); },
        [&] { return make<ClipButton>("switch", "Play", leave); },
        [&] {
            Own<DragSliderGraphics> slider = make<DragSliderGraphics>("", 0, 1);
            // Brings the start of the slider's line, at x = 290, to x = 10, where the press below
            // hits the knob.
            slider->x = -280;
            slider->slider.moved = leaveAt;
            return slider;
        },
        [&] {
            const auto line = [](int) {
                auto made = make<GItemLineRenderer>();
                made->addOwned(make<FilledRectangle>(100, 20, 0xFF000000));
                return made;
            };
            Own<GItemSlider> list = make<GItemSlider>(100, 50, 20, line);
            list->_setItems(10);
            list->clicked = [&](int) { leave(); };
            return list;
        }};
    for (const auto& maker : MAKERS) {
        SCOPED_TRACE(&maker - MAKERS);
        clicks = 0;
        screen = make<Container>();
        screen->addOwned(maker());
        stage.add(*screen);
        press({10, 10});
        frames(2);
        release({10, 10});
        // Whichever event destroys the screen, those after it must find nothing to call, so the
        // count stays at 1.
        EXPECT_EQ(clicks, 1);
        // Gives tweens and other work left over from the destroyed objects the time to run.
        frames(10);
        EXPECT_TRUE(stage.children().empty());
    }
}

INSTANTIATE_TEST_SUITE_P(MouseAndTouch, ScreenParts, testing::Bool());
