/*
 * Plays the tutorial level through the screen and checks when its lessons open, close and pause
 * the battle. The fixture starts the level and waits for the first lesson, so a test begins with
 * that window open. It also listens for the end of the battle and keeps the result in won, which
 * the loops poll to stop early. The helpers open menus, drag towers into place and send waves of
 * buggies.
 */
#include <fmt/format.h>
#include <gtest/gtest.h>

#include "tools/drive/driver.h"

using namespace qor;

namespace {

constexpr const char* BUGGY = "click Icon_Light_Level3";

class Tutorial : public testing::Test, public Listener {
protected:
    Tutorial() {
        game.play({"layout 1280x752", "battle Tutorial easy", "waitFor \"Welcome\" 200"});
        // Subscribes only after the level has started, because the signal belongs to the running
        // battle.
        game.battle()._battleDecided.add(*this, &Tutorial::onDecided);
    }
    void onDecided(bool asWinner) { won = asWinner; }

    // Drags the icon from the tower menu, which must already be open, to a cell given as column
    // and row.
    void build(const char* item, const char* cell) {
        game.run(std::string("press ") + item);
        game.run(std::string("move cell ") + cell);
        game.run("release");
    }
    void open(const std::string& menu) {
        // If the button isn't shown in its normal state, the click is left out and only the wait
        // remains.
        if (game.isShown(menu + "_Button_Normal")) game.run("click " + menu + "_Button_Normal");
        game.run("wait 5");
    }
    // Orders three buggies and sends all units that wait in the base.
    void attack() {
        open("Unit");
        game.play({BUGGY, BUGGY, BUGGY});
        // Gives the buggies time to be produced. A battle won meanwhile ends the wait, and the
        // portal clicks below are skipped.
        for (int frame = 0; frame < 450 && !won; ++frame) game.frame();
        if (won) return;
        open("Portal");
        game.play({"click Go_Portal_Button_Normal", "wait 5", "click Attack_Button_Normal", "wait 5"});
    }

    Driver game;
    bool won = false;
};

}  // namespace

// The player only does what the lessons ask for.
TEST_F(Tutorial, FollowingTheLessonsWinsTheLevel) {
    game.play({"click \"Next\"", "click \"Next\"", "click \"Next\"", "click Tower_Button_Normal"});
    build("Icon_tower_nometal_level1", "15 7");
    // The lesson opens by itself once the tower is finished, hence the long limit.
    game.play({"waitFor \"Economy\" 900", "click \"Next\""});
    build("Icon_tower_parez", "13 1");
    game.play({"waitFor \"Units\" 900", "click \"Next\"", "click Unit_Button_Normal", "wait 5", BUGGY, BUGGY,
               BUGGY, "waitFor \"Portals\" 1500", "click \"Next\"", "click \"Next\""});
    attack();
    game.play({"waitFor \"Upgrades\" 4000", "click \"Next\""});
    for (int wave = 0; wave < 3; ++wave) attack();
    // The first click on the upgrade selects it and the second one buys it.
    game.play({"click Button_Normal", "wait 20", "click Icon_Upgrade_unit_Air2_Level0", "wait 10",
               "click Icon_Upgrade_unit_Air2_Level0", "waitFor \"All objectives have been finished.\" 90",
               "click Close_Button_Normal", "wait 20"});
    // The number is read now because the waves so far may already have cost the enemy some lives.
    const int lives = game.battle().opponent._getResources()._lifes();
    EXPECT_TRUE(
        game.isShown("\"Your task: destroy the enemy base. Lives left: " + std::to_string(lives) + '"'));
    for (int wave = 0; wave < 20 && !won; ++wave) attack();
    EXPECT_TRUE(won);
    EXPECT_TRUE(game.isShown("\"Well done! Level 01 is open now.\""));
}

TEST_F(Tutorial, TheLessonAboutResourcesDoesNotCoverThem) {
    for (const char* layout : {"1024x768", "1024x600", "1024x912", "1280x752"}) {
        SCOPED_TRACE(layout);
        game.run(std::string("layout ") + layout);
        game.play({"battle Tutorial easy", "waitFor \"Welcome\" 200", "click \"Next\""});
        const double income = game.battle().player._getResources()._income() * 24;
        // The click is the check: it has to find the label uncovered. An income of 0.5 would be
        // looked for as "+12", with at most three significant digits.
        game.run(fmt::format("click \"+{:.3g}\"", income));
    }
}

TEST_F(Tutorial, TheMaximumNumberOfUnitsDestroysTheBase) {
    game.run("click \"Close\"");
    open("Unit");
    // Orders all the units in one go, since attack() would send them off in groups of three.
    for (int ordered = 0; ordered < 30; ++ordered) game.run(BUGGY);
    game.run("wait 600");
    open("Portal");
    game.play(
        {"click Go_Portal_Button_Normal", "wait 5", "click Attack_Button_Normal", "waitForResult 1500"});
    EXPECT_TRUE(won);
}

TEST_F(Tutorial, TasksCompletedBeforeTheirLessonCount) {
    game.play({"click \"Close\"", "click Tower_Button_Normal"});
    build("Icon_tower_nometal_level1", "15 7");
    game.run("wait 300");
    build("Icon_tower_parez", "13 1");
    attack();
    game.play({"wait 2500", "click Tutorial_Help_Button"});
    // The tasks are already done, so a single "Next" has to lead to each title almost at once,
    // without waiting for the player to do anything.
    for (const char* title :
         {"Info Panel", "Towers", "Economy", "Units", "Portals", "Setting the path", "Upgrades"})
        game.play({"click \"Next\"", ("waitFor \"" + std::string(title) + "\" 2").c_str()});
}

TEST_F(Tutorial, CompletingATaskOpensTheNextLessonAfterTheWindowWasClosed) {
    game.play({"click \"Next\"", "click \"Next\"", "click \"Close\"", "click Tower_Button_Normal"});
    build("Icon_tower_nometal_level1", "15 7");
    // The button of the first lesson brings back its window. Paging on from there must reach the
    // lesson that was opened by the finished tower.
    game.play({"waitFor \"Economy\" 900", "click \"1.\nwelcome\"", "waitFor \"Welcome\" 2", "click \"Next\"",
               "click \"Next\"", "click \"Next\"", "waitFor \"Economy\" 2"});
}

TEST_F(Tutorial, EscapeClosesTheTopmostWindow) {
    // The options lie above the first lesson, so this Escape may close only them.
    game.play({"click GUI_Menu_In_Game_Settings", "waitFor \"Options\" 2", "key ESCAPE",
               "waitUntilGone \"Options\" 2"});
    const int tick = game.battle().world._getCurrentTick();
    game.play({"wait 30", "waitFor \"Welcome\" 0"});
    EXPECT_EQ(game.battle().world._getCurrentTick(), tick) << "the lesson must pause the battle";
    // Now the lesson is on top and closes first. With no window left, the next Escape opens the
    // options.
    game.play({"key ESCAPE", "waitUntilGone \"Welcome\" 0", "waitFor \"The next lesson: press ?\" 0",
               "key ESCAPE", "waitFor \"Options\" 2"});
}

TEST_F(Tutorial, SurrenderingDuringALessonClosesItAndResumesTheBattle) {
    game.play({"click GUI_Menu_In_Game_Settings", "click \"Exit Game\"", "click \"Accept\"",
               "waitUntilGone \"Welcome\" 0"});
    // Taken after the lesson has gone: unlike under an open lesson, the tick must grow during the
    // wait.
    const int tick = game.battle().world._getCurrentTick();
    game.run("wait 30");
    EXPECT_GT(game.battle().world._getCurrentTick(), tick);
    EXPECT_FALSE(game.isShown("\"The next lesson: press ?\""));
}

TEST_F(Tutorial, ALessonDoesNotOpenDuringADrag) {
    game.play({"click \"Next\"", "click \"Next\"", "click \"Next\"", "click Tower_Button_Normal"});
    build("Icon_tower_nometal_level1", "15 7");
    // "Well done!" shows that the task is complete, so the next lesson is due just when the drag
    // begins. It has to hold back for the whole drag.
    game.play({"waitFor \"Well done!\" 900", "press Icon_tower_nometal_level1", "move cell 15 9", "wait 60",
               "release", "wait 5"});
    // The first tower is finished and no longer counted here. The 1 is the tower just dropped, so
    // the drag wasn't interrupted.
    EXPECT_EQ(game.battle().player._getOwner()._getBuildingTowers().size(), 1u);
    game.run("waitFor \"Economy\" 60");
}

TEST_F(Tutorial, ATaskCompletedBehindTheResultOpensNoLesson) {
    game.play({"click \"Next\"", "click \"Next\"", "click \"Next\"", "click Tower_Button_Normal"});
    build("Icon_tower_nometal_level1", "15 7");
    game.play({"wait 60", "click GUI_Menu_In_Game_Settings", "click \"Exit Game\"", "click \"Accept\"",
               "wait 130"});
    // Proves that the tower was finished behind the result. Without that, the missing lesson would
    // say nothing.
    ASSERT_EQ(game.battle().player._getOwner()._getTowers().size(), 1u);
    EXPECT_FALSE(game.isShown("\"Economy\""));
}
