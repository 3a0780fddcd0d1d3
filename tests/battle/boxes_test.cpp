/*
 * Plays battles through the driver and checks the box that describes the selected tower. Most
 * tests begin a battle, build or select towers by simulated mouse input, and then compare the
 * shown texts and buttons with the state of the simulation. Towers also change behind the box's
 * back, by a sale, destruction or switching of the selection, and the box has to follow. The last
 * two tests cover the strip with both players and a long random run.
 */
#include <fmt/format.h>
#include <gtest/gtest.h>

#include <random>

#include "battle/boxes/players_strip.h"
#include "lockstep/orders.h"
#include "tools/drive/driver.h"
#include "world/config/entity_factory.h"

namespace qor {
namespace {

// The factory of the first level. The factory of the second level has the same name with a "2"
// appended.
constexpr const char* LASER = "TowerFactoryNoMetalLevel1Continual";

// A battle in which the player has plenty of gold, and the enemy has towers.
struct BoxesTest : testing::Test {
    // Starts a new battle each time, so a test can call it repeatedly for different layouts.
    void begin(const std::string& layout = "1280x752") {
        driver.run("layout " + layout);
        driver.run("battle camp1lev5 easy");
        player()._getResources()._setGold(100'000);
    }
    Player& player() { return driver.battle().player; }
    Player& enemy() { return driver.battle().opponent; }
    // at() throws if the owner has no finished tower, so a test must build one for the player
    // first.
    static Entity& towerOf(const Player& owner) { return *owner._getOwner()._getTowers().at(0); }

    // Orders a tower and runs frames until the list of finished towers grows, for at most 500
    // frames. A failed assertion leaves only this helper; the test itself goes on.
    void build(const std::string& kind, const std::string& cell) {
        const size_t before = player()._getOwner()._getTowers().size();
        driver.run("order build " + kind + " " + cell);
        for (int left = 500; player()._getOwner()._getTowers().size() == before && left > 0; --left)
            driver.frame();
        ASSERT_GT(player()._getOwner()._getTowers().size(), before);
    }
    // Moves the camera to the object first, so that its cell is on the screen when it is clicked.
    void select(const Entity& object) {
        driver.battle()._minimapMoveCameraRequested(object._getLogicalPositionAsIntPoint());
        const GridPoint cell = object._getGridTile()->position;
        driver.run("click cell " + std::to_string(cell._x) + " " + std::to_string(cell._y));
    }
    // The quotes make the driver look for a shown text; names without quotes stand for graphics
    // such as buttons.
    bool shown(const std::string& text) { return driver.isShown('"' + text + '"'); }

    Driver driver;
};

TEST_F(BoxesTest, ATowerIsBuiltUpgradedSwitchedAndSoldByMouse) {
    for (const char* layout : {"1280x752", "1024x768", "1024x600", "1024x912"}) {
        SCOPED_TRACE(layout);
        begin(layout);
        // Drags the tower's icon from the panel to the cell, then selects the construction site.
        driver.play({"click Tower_Button_Normal", "press Icon_tower_nometal_level1", "move cell 14 6",
                     "release", "wait 30", "click cell 14 6"});
        driver.play({"click Button_Pause_Up", "waitFor Button_Continue_Up 20"});
        driver.run("wait 150");
        // This list contains finished towers only; sites are in _getBuildingTowers().
        EXPECT_EQ(player()._getOwner()._getTowers().size(), 0)
            << "construction continues although it is paused";
        driver.play({"click Button_Continue_Up", "waitFor \"LEVEL 1\" 200"});

        for (const char* level : {"2", "3", "4"}) {
            driver.run("click Button_LevelUP_Enabled_Up");
            driver.run("waitFor \"LEVEL " + std::string(level) + "\" 200");
            // Read anew in each round, because the maximum health depends on the level just
            // reached.
            const HealthClass& health = towerOf(player())._getHurtModule()._getHealthClass();
            EXPECT_TRUE(shown(fmt::format("Health: {0}/{0}", health._getMaxHitPoints())));
        }
        EXPECT_TRUE(driver.isShown("Button_LevelUP_disabled"));

        // The button carries the number of the current mode, counted from 1: Button_Mode_1 stands
        // for index 0. A click therefore replaces it with the other button.
        driver.play({"click Button_Mode_1", "waitFor Button_Mode_2 20"});
        EXPECT_EQ(towerOf(player())._getCurrentFireModeIndex(), 1);
        driver.play({"click Button_Mode_2", "waitFor Button_Mode_1 20"});
        EXPECT_EQ(towerOf(player())._getCurrentFireModeIndex(), 0);

        driver.run("click Button_Sell_Up");
        EXPECT_FALSE(driver.isShown("Button_Sell_Up"));
        // The sale closes the box, but the tower stands for a while and can be selected again.
        // Pointing at the disabled upgrade button then shows the reason.
        driver.play({"click cell 14 6", "move Button_LevelUP_disabled", "wait 1"});
        EXPECT_TRUE(shown("It is being sold."));
        // Read while the sale is still running; the player must have more once the tower is gone.
        const double gold = player()._getResources()._gold();
        driver.run("wait 100");
        EXPECT_EQ(player()._getOwner()._getTowers().size(), 0);
        EXPECT_GT(player()._getResources()._gold(), gold);
    }
}

TEST_F(BoxesTest, CancellingATowerClosesItsBox) {
    begin();
    // The short wait leaves the tower under construction, which is the state in which it can be
    // cancelled.
    driver.play({"order build TowerFactoryParez 9 1", "wait 20", "click cell 9 1", "click Button_Cancel_Up",
                 "wait 20"});
    EXPECT_EQ(player()._getOwner()._getBuildingTowers().size(), 0);
    EXPECT_FALSE(driver.battle().panels._isOpened(GuiCoordinator::INFOBOX));
}

TEST_F(BoxesTest, ABoxClosesWhenItsTowerIsSoldOrDestroyed) {
    begin();
    driver.run("wait 150");
    build(LASER, "14 6");
    const auto destroy = [](Entity& tower) { tower._getHurtModule()._destroyUnit(); };
    // Sends the operation directly to the dispatcher, because the box offers no sell button for a
    // tower of the enemy.
    const auto sale = [this](Entity& tower) {
        driver.battle().engine._getDispatcher()._acceptOperation(OperationSellEntity(tower));
    };
    const struct {
        const char* what;
        Player& owner;
        std::function<void(Entity&)> end;
    } cases[] = {{"the enemy sells a tower", enemy(), sale},
                 {"a tower of the enemy is destroyed", enemy(), destroy},
                 {"a tower of the player is destroyed", player(), destroy}};
    for (const auto& each : cases) {
        SCOPED_TRACE(each.what);
        Entity& tower = towerOf(each.owner);
        select(tower);
        EXPECT_TRUE(shown("Laser tower"));
        // Both must be shown for the player's own tower and must be missing for the enemy's.
        for (const char* own : {"Button_Sell_Up", "\"LEVEL 1\""})
            EXPECT_EQ(driver.isShown(own), &each.owner == &player()) << own;
        each.end(tower);
        driver.run("waitUntilGone \"Laser tower\" 100");
        EXPECT_FALSE(driver.battle().panels._isOpened(GuiCoordinator::INFOBOX));
    }
}

// The fire mode of one tower is switched while another tower is selected.
TEST_F(BoxesTest, ABoxIsCorrectAfterAnotherTowerWasSelected) {
    begin();
    build(LASER, "14 6");
    build("TowerFactoryParez", "9 1");
    // Selecting the second tower must not reset the mode of the first or leave its controls in the
    // box.
    driver.play({"click cell 14 6", "click Button_Mode_1", "click cell 9 1"});
    EXPECT_TRUE(shown("Parez") && driver.isShown("Button_LevelUP_disabled"));
    driver.play({"click cell 14 6", "wait 20"});
    // Button_Mode_2 shows that the laser tower kept the mode it was switched to before the other
    // selection.
    EXPECT_TRUE(shown("36 - 46") && driver.isShown("Button_Mode_2"));
}

TEST_F(BoxesTest, AnUpgradeThatThePlayerCantPayShowsItsPrice) {
    begin();
    build(LASER, "14 6");
    // Price, damage and health are read from the settings, so the expected texts follow changes of
    // these values.
    const int price = towerOf(player())._getParentFactory()._getProductionInfo().upgrades.front()->gold;
    const TowerFactorySettings& next =
        player()._getEntityFactoryByFactoryName(std::string(LASER) + "2")->_getSettings();
    const AttackFactoryAbstract& attack = *next.fire.front()->parts.attackFactory;
    const std::string damage = fmt::format("{} - {}", attack._getMinDamage(), attack._getMaxDamage());
    const int health = next.hurt->health->_getMaxHitPoints();

    player()._getResources()._setGold(0);
    // With no gold, the click doesn't upgrade the tower. It leaves the pointer on the button, so
    // the hint with the missing amount appears.
    driver.play({"click cell 14 6", "click Button_LevelUP_Enabled_Up"});
    EXPECT_TRUE(shown(fmt::format("Level 2 costs {0} coondies: {0} are missing.", price)));
    // Exactly the price is enough. The hint must change although the pointer doesn't move.
    player()._getResources()._setGold(price);
    driver.run("wait 1");
    EXPECT_TRUE(shown(
        fmt::format("Raise it to level 2, for {} coondies: damage {}, health {}.", price, damage, health)));
    driver.play({"click Button_LevelUP_Enabled_Up", "waitFor \"LEVEL 2\" 200"});
    // After the upgrade, the box must show the same damage and health that the hint promised.
    EXPECT_TRUE(shown(damage) && shown(fmt::format("Health: {0}/{0}", health)));
}

TEST_F(BoxesTest, MultiplayerBattlesShowBothPlayersOnTheirSides) {
    begin();
    // The battle is a campaign battle, so the test puts the strip on the stage itself.
    InfoBoxInGameProfile strip(driver.battle());
    driver.stage().add(strip);
    // Finds the horizontal position of a text by moving the pointer to it.
    const auto at = [this](const std::string& text) {
        driver.run("move \"" + text + '"');
        return driver.stage().pointer().x;
    };
    EXPECT_LT(at(player()._getOwner()._getName()), at(enemy()._getOwner()._getName()));
    // The enemy starts with 30 lives, so 26 are left.
    enemy()._getResourceLogic()._removeLifes(4);  // not the player's lives: another panel shows them, too
    EXPECT_TRUE(shown("26"));

    // The tower panel hides the strip while it is open, but the messenger must not.
    driver.run("click Tower_Button_Normal");
    EXPECT_FALSE(driver.isShown("InGameProfile"));
    driver.run("click Tower_Button_Selected");
    EXPECT_TRUE(driver.isShown("InGameProfile"));
    driver.battle().panels._opened(GuiCoordinator::INSTANT_MESSENGER);
    EXPECT_TRUE(driver.isShown("InGameProfile"));
}

// Selects random objects while towers are sold, upgraded and destroyed, and opens other panels in between.
TEST_F(BoxesTest, AThousandRandomSelectionsInALargeBattleCauseNoError) {
    begin();
    driver.run("orders tests/tools/wins/camp1lev5_easy.txt");
    driver.run("wait 10000");  // until both sides attack
    // The fixed seed and the use of the raw numbers, without a distribution, make every run choose
    // the same actions.
    std::minstd_rand random(19);
    const char* const elsewhere[] = {"click Button_Normal", "click Tower_Button_Normal", "key ESCAPE"};
    size_t boxes = 0;
    for (int i = 0; i < 1000; ++i) {
        // About two of three selections are among the player's own objects.
        const Player& owner = random() % 3 ? player() : enemy();
        // A copy, because units and sites are appended to it.
        std::vector<Entity*> all = owner._getOwner()._getTowers();
        for (const auto* more : {&owner._getOwner()._getUnits(), &owner._getOwner()._getBuildingTowers()})
            all.insert(all.end(), more->begin(), more->end());
        if (all.empty()) continue;
        const Point at = all[random() % all.size()]->_getLogicalPosition();
        // The camera must move before localToStage() is called, since the object's place on the
        // screen depends on it.
        driver.battle()._minimapMoveCameraRequested(_getIntPointFromPoint(at));
        const Point there = driver.battle().view._getStage().localToStage(at);
        driver.stage().input.move(there);
        driver.stage().input.press(there);
        driver.stage().input.release(there);
        // Adds 1 if the box is open after the click.
        boxes += driver.battle().panels._isOpened(GuiCoordinator::INFOBOX);
        // Each button is clicked in about one of 40 rounds, if it is shown.
        for (const char* button : {"Button_LevelUP_Enabled_Up", "Button_Mode_1", "Button_Sell_Up"})
            if (random() % 40 == 0 && driver.isShown(button)) driver.run(std::string("click ") + button);
        if (random() % 50 == 0) driver.run(elsewhere[random() % 3]);
        driver.frame();
    }
    // Guards against a run that passes only because the clicks hardly ever selected anything.
    EXPECT_GT(boxes, 500);
    driver.run("key ESCAPE");
    EXPECT_FALSE(driver.battle().panels._isOpened(GuiCoordinator::INFOBOX));
}

}  // namespace
}  // namespace qor
