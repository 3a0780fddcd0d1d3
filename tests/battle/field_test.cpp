/*
 * Plays battles through the driver and checks the battlefield: camera, selection, bars above
 * objects, the minimap's alerts and keys. The position of the map's stage shows where the camera
 * is, and single pixels of screenshots show whether a bar is drawn. The fixture listens to
 * selection and pointer signals and writes them into one string, so that tests can compare their
 * order.
 */
#include <gmock/gmock.h>

#include "campaign/map_files.h"
#include "tools/drive/driver.h"
#include "world/entities/entity.h"
#include "world/entities/fire.h"
#include "world/entities/hurt.h"

namespace qor {
namespace {

// A map of 2765x560 pixels with the player's base on the left. The screen shows 1024x560 pixels of it.
struct FieldTest : testing::Test, Listener {
    // Connects the handlers to the objects of this battle. Tests that read the events therefore
    // don't start another one.
    void SetUp() override {
        driver.run("battle camp1lev5 easy");
        BattleGui& gui = driver.battle();
        gui._gstageNothingSelected.add(*this, &FieldTest::onNothing);
        gui._gstageSomethingSelected.add(*this, &FieldTest::onSelected);
        gui.view._getStage()._rollOverIUserData.add(*this, &FieldTest::onPointerOver);
        gui.view._getStage()._rollOutIUserData.add(*this, &FieldTest::onPointerOut);
    }
    void onNothing() { events += "nothing "; }
    // `build` is set only for a construction site, which distinguishes it from a finished tower.
    void onSelected(const IUserData& object) { events += object.build ? "site " : "tower "; }
    void onPointerOver(const IUserData&) { events += "over "; }
    void onPointerOut(const IUserData&) { events += "out "; }

    // The map's offset on the screen: 0 at its left end, and negative when the camera is further
    // right, down to 1024 - 2765 = -1741.
    int left() { return static_cast<int>(driver.battle().view._getStage().x); }
    // Returns the events and empties the string, so each check sees only what happened since the
    // last one.
    std::string takeEvents() { return std::exchange(events, {}); }

    std::string events;
    Driver driver;
};

TEST_F(FieldTest, TheCameraStartsAtThePlayersBase) {
    EXPECT_EQ(left(), 0);
    driver.run("battle camp1lev1 easy");
    // On this map the base is on the right, so the camera starts at the right end.
    EXPECT_NEAR(left(), 1024 - driver.battle().view._getStage()._widthGstage(), 2);
}

TEST_F(FieldTest, WithoutABaseTheCameraStartsAtThePlayersPortals) {
    const auto place = _getMapVOById(5);
    // Removes the base from a copy of the map and registers the result under the same path, so
    // that the battle loads it in the usual way.
    const auto map = readMap(readMapFile(place->_urlMapDef));
    map->positions[1]->baseGraphicId = GameConfig::NO_BASE_ON_POSITION;
    map->positions[1]->basePosition = {};
    _setAllMaps({place}, {{place->_urlMapDef, amf::toBytes(*map)}});
    driver.run("battle camp1lev1 easy");
    // The list of maps outlives this battle, so the change is undone before the result is checked.
    _setAllMaps({});
    EXPECT_NEAR(left(), 1024 - driver.battle().view._getStage()._widthGstage(), 2);
}

TEST_F(FieldTest, ThePlayerMovesTheCameraByDraggingMinimapAndKeys) {
    driver.play({"press 600 300", "move 590 300", "move 500 300", "release", "wait 9"});
    EXPECT_NEAR(left(), -100, 2);
    // The drag itself moves the map by only 40 pixels, from -100 to -140. The rest of the way to
    // -500 is the movement after the release.
    driver.play({"press 600 300", "release 560 300", "wait 40"});  // the map moves on after the release
    EXPECT_NEAR(left(), -500, 12);

    driver.play({"press 165 688", "release"});  // 162 pixels from the minimap's left edge
    // The middle of the screen is now at 870 + 512 = 1382, half of the map's width of 2765.
    EXPECT_EQ(left(), -870);
    // The pointer leaves the minimap while the button is held. The drag continues, and the camera
    // stops at the right end.
    driver.play({"press 165 688", "move 900 300", "release", "wait 9"});
    EXPECT_EQ(left(), -1740);
    driver.play({"keydown A", "wait 9"});
    EXPECT_NEAR(left(), -1740 + 550, 2);
    driver.play({"keydown RIGHT", "wait 9"});  // both directions at once cancel out
    EXPECT_NEAR(left(), -1740 + 550, 2);
    // Without the opposite key the camera moves left again, until the map's edge stops it at 0.
    driver.play({"keyup RIGHT", "wait 40", "keyup LEFT"});
    EXPECT_EQ(left(), 0);
    driver.run("key D");
    EXPECT_EQ(left(), 0);
}

TEST_F(FieldTest, OnSmallScreensTheCameraAlsoMovesVertically) {
    driver.play({"layout 1024x600", "battle camp1lev5 easy", "press 600 300", "move 600 100", "release"});
    // The drag is 200 pixels long but ends at the map's lower edge: 560 - 133 = 427 pixels of its
    // height are visible.
    EXPECT_NEAR(driver.battle().view._getStage().y, -133, 2);
}

TEST_F(FieldTest, TheScreenAboveTheBattlefieldIsntEmpty) {
    for (const char* layout : {"1024x600", "1024x768", "1024x912", "1280x752"}) {
        SCOPED_TRACE(layout);
        driver.run(std::string("layout ") + layout);
        // Dragging down tries to pull the map's upper edge into the screen, which could uncover an
        // empty strip.
        driver.play({"battle camp1lev5 easy", "press 600 300", "move 600 500", "release", "wait 30"});
        // The mask drops the alpha channel, so black counts as empty.
        EXPECT_NE(driver.screenshot().pixel(500, 10) & 0xFFFFFF, 0u);
    }
}

TEST_F(FieldTest, DraggingAWaypointDoesNotMoveTheCamera) {
    // The pointer is still moving at the release, which would let the map move on if the camera
    // had taken part in the drag.
    driver.play(
        {"click Portal_Button_Normal", "press 700 157", "move 640 255", "release 600 275", "wait 30"});
    EXPECT_EQ(left(), 0) << "the map moved after the release";
    // The same by touch, starting where the first drag left the waypoint.
    driver.play({"useTouch", "press 600 275", "move 660 200", "release 700 180", "wait 30"});
    EXPECT_EQ(left(), 0);
    // A drag on free ground does move the camera, so the zeros above aren't caused by dragging
    // that doesn't work at all.
    driver.play({"press 600 400", "move 590 400", "release"});
    EXPECT_LT(left(), 0);
}

TEST_F(FieldTest, SelectedObjectsAndObjectsUnderThePointerAreReported) {
    // After the short wait the tower is still a site. The click moves the pointer onto it before
    // it selects it, hence "over" comes first.
    driver.play({"order build TowerFactoryNoMetalLevel1Continual 12 6", "wait 30", "click cell 12 6"});
    EXPECT_EQ(takeEvents(), "over site ");
    driver.play({"wait 200", "click cell 12 6"});
    EXPECT_EQ(takeEvents(), "out over tower ") << "the finished tower replaces the site under the pointer";
    driver.run("click cell 14 6");
    EXPECT_EQ(takeEvents(), "out nothing ");
    driver.play({"keydown CONTROL", "click cell 12 6", "click cell 12 6"});
    EXPECT_EQ(takeEvents(), "over tower ");  // selecting two objects isn't reported
}

TEST_F(FieldTest, TheSelectedTowersHealthBarStaysVisible) {
    driver.play({"order build TowerFactoryNoMetalLevel1Continual 12 6", "wait 230", "click cell 12 6"});
    const auto bar = [this] {
        // Bars that appear only for a while are gone after this wait, so a remaining one belongs
        // to the selection.
        driver.run("wait 150");
        // The middle of cell 12, 6 is at 437.5, 227.5 on the map; the bar is 15 pixels above it.
        const Point at = driver.battle().view._getStage().localToStage({12.5 * 35, 6.5 * 35 - 15});
        return driver.screenshot().pixel(int(at.x), int(at.y));
    };
    const uint32_t selected = bar();
    driver.run("click cell 14 6");
    EXPECT_NE(bar(), selected);
    driver.run("click cell 12 6");
    EXPECT_EQ(bar(), selected);
}

TEST_F(FieldTest, TheBasesLivesAppearUnderThePointerUnlessAPanelCoversTheBase) {
    driver.play({"layout 1280x752", "battle camp1lev5 easy"});
    // Compares one pixel at the place of the base's bar. The first call gives its colour without a
    // bar.
    const auto bar = [this](const char* pointerTo) {
        driver.play({pointerTo, "wait 5"});
        return driver.screenshot().pixel(100, 280);
    };
    const uint32_t nothing = bar("move 600 300");
    EXPECT_EQ(bar("move GUI_Menu_In_Game_Settings"), nothing);
    EXPECT_NE(bar("move 60 400"), nothing);
    // Leaving the window must count as leaving the base; otherwise the bar would stay.
    driver.stage().input.leaveWindow();
    EXPECT_EQ(bar("wait 130"), nothing);
}

TEST_F(FieldTest, TheMinimapShowsAnAlertAtTheFirstHitOfAnAttack) {
    driver.play({"order build TowerFactoryNoMetalLevel1Continual 12 6", "wait 230"});
    driver.play({"order build TowerFactoryNoMetalLevel1Continual 14 6", "wait 230"});
    const BattleGui& gui = driver.battle();
    // Side 0 is the player and side 1 the opponent.
    const auto towerOf = [&](int side, size_t index) -> Entity& {
        return *gui.engine._getPlayers()[side]->_getOwner()._getTowers().at(index);
    };
    // Hits a tower with a weapon of the other side's first tower, and returns whether the minimap
    // shows an alert shortly afterwards.
    const auto hit = [&](int side, size_t index) {
        Entity& attacker = towerOf(1 - side, 0);
        AttackFactoryAbstract& gun = attacker._getFireModules().front()->_getAttackFactory();
        towerOf(side, index)._getHurtModule()._hurt({1, &gun});
        driver.run("wait 5");
        return driver.isShown("GUI_MINIMAP_ALERT");
    };
    // A hit on the opponent's tower is no reason for an alert.
    EXPECT_FALSE(hit(1, 0));
    EXPECT_TRUE(hit(0, 0));
    // The alert disappears before the attack counts as over, so the next hit must not show it
    // again.
    driver.run("waitUntilGone GUI_MINIMAP_ALERT 120");
    EXPECT_FALSE(hit(0, 1)) << "the hit belongs to the same attack";
    driver.run("wait 350");
    EXPECT_TRUE(hit(0, 1)) << "the hit begins a new attack";
    driver.run("waitUntilGone GUI_MINIMAP_ALERT 120");
    // A loss of lives raises an alert as well, without a hit on a tower.
    gui.player._getResources()._setLifes(3);
    driver.run("wait 5");
    EXPECT_TRUE(driver.isShown("GUI_MINIMAP_ALERT"));
}

TEST_F(FieldTest, AnOrderedTowerShowsItsOutlineUntilConstructionBegins) {
    // The limit of 0 demands that the outline is there right after the release; it must be gone
    // soon afterwards.
    driver.play({"click Tower_Button_Normal", "press Icon_tower_nometal_level1", "move cell 14 6", "release",
                 "waitFor Gui_BuilIcon_tower_nometal_level1 0",
                 "waitUntilGone Gui_BuilIcon_tower_nometal_level1 10"});
}

TEST_F(FieldTest, EscapeClosesPanelsAndXHidesThem) {
    driver.play({"click Tower_Button_Normal", "key ESCAPE"});
    EXPECT_FALSE(driver.battle().panels._isOpened(GuiCoordinator::TOWERS));
    driver.run("key X");
    EXPECT_FALSE(driver.isShown("Background"));
    driver.run("key X");
    EXPECT_TRUE(driver.isShown("Background"));
    driver.battle().panels._opened(GuiCoordinator::INSTANT_MESSENGER);
    driver.run("key X");  // typed into the open chat, so it hides nothing
    EXPECT_TRUE(driver.isShown("Background"));
    driver.battle().panels._closed(GuiCoordinator::INSTANT_MESSENGER);
    // Either key must bring the hidden panels back at once. The last ESCAPE closes what the key
    // opened, so the next round starts from the same state.
    for (const char* opens : {"key ESCAPE", "key ENTER"}) {
        driver.play({"key X", "waitUntilGone Background 0", opens, "waitFor Background 0", "key ESCAPE"});
    }
    driver.play({"key ESCAPE", "key X", "waitFor Background 0"});  // X doesn't hide the options menu
}

}  // namespace
}  // namespace qor
