/*
 * Checks the upgrade centre and the effect of upgrades in a running battle. The fixture starts the
 * battle, reachLevel() supplies the experience that upgrades require, and buy() opens the centre,
 * buys one and closes it again. The tests then look at what the screen shows, or at the towers and
 * resources of the player.
 */
#include <fmt/format.h>
#include <gtest/gtest.h>

#include "battle/upgrades/upgrade_center.h"
#include "tools/battle/orders.h"
#include "tools/drive/driver.h"
#include "world/config/entity_factory.h"
#include "world/upgrades/rpg_logic.h"

namespace qor {
namespace {

constexpr const char *LASER = "Icon_Upgrade_tower_nometal", *MINE = "Icon_Upgrade_tower_parez",
                     *SLOWER = "Icon_Upgrade_tower_parez_slow";

struct UpgradesTest : testing::Test {
    void SetUp() override { driver.play({"layout 1280x752", "battle camp1lev5 easy"}); }

    Player& player() { return driver.battle().player; }
    ResourcesContainer& resources() { return player()._getResources(); }
    void reachLevel(int level) {
        const auto& levels = player()._getRpgLogic()._getLevelTemplateKeepes()->levels;
        const int needed = levels[level - 1]->xpRequirement->experience;
        // Adds just the difference: with 500 required and 120 present, 380 are added. The level
        // must therefore lie above the current one.
        player()._getResourceLogic()._addExperiences(needed - int(resources()._experiences()));
        driver.run("wait " + std::to_string(level + 1));
    }
    void tap(const std::string& icon) { driver.run("click " + icon); }
    void buy(const std::string& icon) {
        // The centre must be closed beforehand, as this click is meant to open it. The first tap
        // then selects the upgrade and the second buys it.
        driver.play({"click Button_Normal", "wait 16"});
        tap(icon);
        tap(icon);
        driver.play({"wait 10", "click Close_Button_Normal", "wait 12"});
    }
    // Quotes make the driver look for a text. Without them, the name is that of a picture.
    bool shown(const std::string& text) { return driver.isShown('"' + text + '"'); }

    Driver driver;
};

TEST_F(UpgradesTest, TheUpgradeCentreTakesThePointerOnlyWhileOpen) {
    const std::string first = std::string(LASER) + "_level0";
    reachLevel(2);
    driver.play({"click Button_Normal", "wait 16"});
    driver.run("move " + first);
    // Remembers where the tile lies while the centre is open. After closing, a click at the same
    // point must not bring up the info box of an upgrade.
    const Point tile = driver.stage().pointer();
    driver.play({"click Close_Button_Normal", "wait 2"});
    driver.run(fmt::format("click {} {}", int(tile.x), int(tile.y)));
    driver.run("wait 12");
    EXPECT_FALSE(driver.isShown("InfoBox_BackGround"));
    driver.play({"click Button_Normal", "wait 16"});
    tap(first);
    EXPECT_TRUE(driver.isShown(first)) << "one tap must not buy the upgrade";
    driver.run("move InfoBox_BackGround");
    // What lies under the pointer must not be part of the battlefield, or clicks would pass
    // through the open centre.
    const Interactive& under = driver.stage().input.hitTest(driver.stage().pointer());
    EXPECT_FALSE(driver.battle().view._getStage().contains(under));
}

TEST_F(UpgradesTest, AnUpgradeShowsItsRequirementAndPrice) {
    const std::string first = std::string(LASER) + "_level0";
    driver.play({"click Button_Normal", "wait 16"});
    driver.run("move " + first);
    EXPECT_TRUE(shown("Level 2"));
    tap(first);
    driver.run("wait 6");
    EXPECT_TRUE(shown("Level 2"));
    EXPECT_FALSE(driver.isShown("Icon_Buy_Upgrade"));
    reachLevel(2);
    driver.run("wait 6");
    EXPECT_TRUE(driver.isShown("Icon_Buy_Upgrade"));

    resources()._setSkillPoints(0);
    tap(first);
    driver.run("wait 10");
    EXPECT_TRUE(driver.isShown(first)) << "the player has no points for it";
    EXPECT_TRUE(shown("0") && shown("1")) << "points and price";

    reachLevel(20);
    // Set after the level is reached, so that the player has exactly 7 points, whatever the levels
    // brought.
    resources()._setSkillPoints(7);  // the price of all five upgrades
    // Closes the centre that is still open from above, because buy() starts by opening it.
    driver.run("key ESCAPE");
    for (const char* each : {"_level0", "_level1", "_level2", "_level3", "_Stronger"})
        buy(LASER + std::string(each));
    EXPECT_EQ(resources()._skillPoints(), 0);
    driver.play({"click Button_Normal", "wait 16"});
    tap(std::string(LASER) + "_Stronger");
    EXPECT_TRUE(shown("fully upgraded"));
}

TEST_F(UpgradesTest, ThreeRowsOfUpgradesFitOnTheSmallestScreen) {
    driver.play({"layout 1024x600", "battle camp1lev5 easy", "move Tower_Button_Normal"});
    // Moves the last group to the towers to get a third row. This must precede the creation of the
    // new centre, which is built from the changed groups.
    player()._getRpgLogic()._getUpgradeGroups().back()->category = RpgUpgradeGroup::TOWER_UPGRADES;
    const auto center = make<UpgradeCenterV2>(driver.battle());
    driver.stage().add(*center);
    driver.play({"click Button_Normal", "wait 16", "move Tab_Unit"});
    constexpr int CONTROLS = 427, HALF_LINE = 52;
    // The pointer rests on the tab and serves as a ruler: its y may be at most 427 - 52 = 375.
    EXPECT_LE(driver.stage().pointer().y + HALF_LINE, CONTROLS);
}

// The experience that a tower gains by a hit shows the damage of the hit.
TEST_F(UpgradesTest, ADamageUpgradeStrengthensStandingTowers) {
    driver.play({"order build TowerFactoryNoMetalLevel1Continual 14 7", "wait 250"});
    const EconMBasic& tower = player()._getOwner()._getTowers().at(0)->_getEconomicModule();
    // Watches the tower's experience frame by frame and returns the largest gain. A rise from 100
    // to 136 is a hit of 36, and 136 becomes the new base. Frames without a gain don't count as
    // hits, and 5000 frames are the limit.
    const auto strongestHit = [&](int hits) {
        int strongest = 0;
        for (int left = 5000, before = tower._getExperiences(); hits > 0 && left > 0; --left) {
            driver.frame();
            const int hit = tower._getExperiences() - std::exchange(before, tower._getExperiences());
            strongest = std::max(strongest, hit);
            hits -= hit > 0;
        }
        return strongest;
    };
    EXPECT_LE(strongestHit(2), 36);
    reachLevel(2);
    buy(std::string(LASER) + "_level0");
    // A single hit above 36 is enough, so more hits are watched than before the upgrade.
    EXPECT_GT(strongestHit(5), 36);
}

TEST_F(UpgradesTest, AnUnlockedTowerCanBeBuilt) {
    reachLevel(3);
    buy(std::string(SLOWER) + "_level0");
    driver.play(
        {"click Tower_Button_Normal", "press Icon_tower_parez_slow", "move cell 14 6", "release", "wait 10"});
    // The tower can only be under construction if its icon was in the menu and the cell accepted
    // it.
    EXPECT_EQ(player()._getOwner()._getBuildingTowers().size(), 1);
}

// Without a warning, the player would have no defence against new aircraft.
TEST_F(UpgradesTest, ThePlayerIsWarnedOfTheOpponentsNewUnits) {
    BattleGui& gui = driver.battle();
    // The experience comes first, so that the order for the new aircraft is accepted.
    gui.opponent._getResourceLogic()._addExperiences(100000);
    driver.run("wait 25");
    EXPECT_EQ(giveOrder("buy Air1 1", gui.opponent, gui.engine._getDispatcher()), "");
    driver.run("waitFor \"" + gui.opponent._getOwner()._getName() +
               " can send the Kamikadze now: have anti-air ready.\" 20");
}

TEST_F(UpgradesTest, AnArmourUpgradeStrengthensStandingTowers) {
    driver.play({"order build TowerFactoryParez 9 1", "wait 250", "click cell 9 1"});
    EXPECT_TRUE(shown("0 %"));
    reachLevel(2);
    buy(std::string(MINE) + "_level0");
    // Selects the same tower again after the centre was open. It was built before the purchase, so
    // the 40 % show that the upgrade reaches existing towers.
    driver.run("click cell 9 1");
    EXPECT_TRUE(shown("40 %"));
}

}  // namespace
}  // namespace qor
