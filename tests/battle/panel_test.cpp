/*
 * Checks the menus for towers and units with a mouse, a finger or swipes, from a single refused
 * tower to a whole level won. begin() starts a battle, builds a second BattleGui from that
 * battle's parts with a counting sound engine, and lays a BattleScreen over the stage. Input goes
 * through the driver, and results come from the shared world, the display or the recorded
 * messages. A refusal is noticed by its sound and a report by its text; takeMessages() joins the
 * two and clears them. A test may call begin() again for a fresh battle.
 */
#include <gmock/gmock.h>

#include "battle/screen.h"
#include "tools/battle/orders.h"
#include "tools/drive/driver.h"
#include "world/config/entity_factory.h"
#include "world/map/map_logic.h"

namespace qor {
namespace {

// Adds a second screen to the battle, and records the screen's sounds and messages.
struct PanelTest : testing::Test, Listener {
    // Refusals and alarms are recognized by the id of their sound. Other sounds are ignored.
    struct CountingSounds : ISoundEngine {
        void _addSound(std::string_view id, std::optional<Point>) override {
            if (id == "Zakaz") refusals++;
            if (id == "Gui_sirena") sirens++;
        }
        int refusals = 0, sirens = 0;
    };

    void begin(const std::string& layout = "1024x768", const std::string& level = "camp1lev5 easy") {
        // The old screen uses the old gui and the old battle, so it has to go before either is
        // replaced.
        screen.reset();
        driver.run("layout " + layout);
        driver.run("battle " + level);
        BattleGui& parts = driver.battle();
        // Shares the engine, the view and the stage with the driver's battle, so orders given on
        // this screen change the same world. Only the sounds are replaced.
        gui = std::make_unique<BattleGui>(BattleGuiSetup{{parts.timers, sounds, parts.options,
                                                          parts.optionsKeeper, parts.avatars, parts.alerts},
                                                         parts.engine,
                                                         parts.notifier,
                                                         parts.view,
                                                         parts.stage,
                                                         parts.room,
                                                         parts.level},
                                          0);
        screen = std::make_unique<BattleScreen>(*gui, false);
        driver.stage().add(*screen);
        gui->notifier._guiCoordAskedWriteToConsole.add(*this, &PanelTest::onReport);
        gui->notifier._guiNotifPlayerLost.add(*this, &PanelTest::onLost);
    }
    // Removes the screen while the strings below it still exist. By member order, they would be
    // destroyed first.
    ~PanelTest() override { screen.reset(); }

    void onReport(const std::string& text) { messages += text; }
    void onLost(Player& player) {
        // Keeps the first loser only, which is the one that decides the battle.
        if (loser.empty()) loser = player._getOwner()._getName();
    }
    // Returns what has happened since the last call. One report and one refusal give "Blocking!!!
    // (refused)".
    std::string takeMessages() {
        std::string all = std::exchange(messages, {});
        for (; sounds.refusals > 0; --sounds.refusals) all += " (refused)";
        return all;
    }

    // The button must be pressed on the item before the pointer moves, as the press is what starts
    // the drag.
    void dragTower(const std::string& item, const std::string& cell) {
        driver.run("press " + item);
        driver.run("move cell " + cell);
        driver.run("release");
    }
    // Towers under construction. A finished tower is counted by towers() instead.
    size_t sites() { return gui->player._getOwner()._getBuildingTowers().size(); }
    size_t towers() { return gui->player._getOwner()._getTowers().size(); }
    int gold() { return int(gui->player._getResources()._gold()); }
    GridTileDefinition& tile(int column, int row) {
        return gui->world._getMapLogic()._getMapObjectByPosition({column, row});
    }

    // The order of these members matters. They are destroyed from the last to the first, so the
    // screen goes before the gui, and both go before the sounds and the driver's battle that they
    // use.
    Driver driver;
    CountingSounds sounds;
    std::unique_ptr<BattleGui> gui;
    std::unique_ptr<BattleScreen> screen;
    std::string messages, loser;
};

constexpr const char* LASER = "Icon_tower_nometal_level1";
constexpr const char* MINE = "Icon_tower_parez";

TEST_F(PanelTest, TowersAreBuiltOnlyOnAllowedCells) {
    begin();
    driver.run("click Tower_Button_Normal");
    // A wall across the map with one free cell.
    for (int row = 0; row < 16; ++row)
        if (row != 8) gui->world._getMapLogic()._tileFilled({20, row});

    // The cases share one battle and depend on their order: the first tower takes the cell that
    // the second case tries again. The fourth would close the only gap in the wall, at 20 8.
    const struct {
        const char *item, *cell, *messages;
        size_t built;
        std::string hint = {};  // shown beside the cell
    } cases[] = {
        {LASER, "14 5", "", 1},
        {LASER, "14 5", " (refused)", 0},  // the cell is taken
        {MINE, "14 6", " (refused)", 0, "Mines need a harvest plant"},
        {LASER, "20 8", "Blocking!!! (refused)", 0, "The enemy needs a way through"},
        {"GUI_Lock_Icon_64x64", "14 7", "", 0},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(std::string(each.item) + " on " + each.cell);
        const size_t before = towers();
        dragTower(each.item, each.cell);
        EXPECT_EQ(takeMessages(), each.messages);
        driver.run("wait 10");
        EXPECT_EQ(sites(), each.built);
        EXPECT_TRUE(each.hint.empty() || driver.isShown('"' + each.hint + '"'));
        // Long enough to finish the tower, so that the next case isn't refused because of a tower
        // still being built.
        driver.run("wait 200");
        EXPECT_EQ(towers() - before, each.built);
    }
}

TEST_F(PanelTest, TowersCanBeBuiltByClicksInsteadOfDragging) {
    // Each layout gets a new battle, so the number of sites starts at zero again.
    for (const char* layout : {"1024x768", "1024x600", "1024x912", "1280x752"}) {
        SCOPED_TRACE(layout);
        begin(layout);
        const auto clickField = [&] { driver.play({"click cell 14 8", "wait 10"}); };
        driver.play({"click Tower_Button_Normal", "click Icon_tower_nometal_level1"});
        driver.run("click Icon_tower_nometal_level1");
        clickField();
        EXPECT_EQ(sites(), 0) << "the second click cancelled the choice";
        driver.play({"click Icon_tower_nometal_level1", "click Tower_Button_Selected"});
        clickField();
        EXPECT_EQ(sites(), 0) << "closing the menu cancelled the choice";
        driver.play(
            {"click Tower_Button_Normal", "click Icon_tower_nometal_level1", "click Icon_tower_parez"});
        // Pressing on the menu button and releasing over the field is no click on the field, so
        // nothing is built or refused.
        driver.play({"press Tower_Button_Selected", "release cell 14 8", "wait 10"});
        EXPECT_EQ(takeMessages(), "") << "the drag began outside the battlefield";
        // The mine replaced the laser as the choice. The cell would allow a laser, as the last
        // step shows, so the refusal proves that the mine was tried.
        clickField();
        EXPECT_EQ(takeMessages(), " (refused)") << "the last chosen item is the mine";
        driver.run("click Icon_tower_nometal_level1");
        clickField();
        EXPECT_EQ(sites(), 1);
    }
}

TEST_F(PanelTest, ATowerIsBuiltBesideAMovingFinger) {
    begin();
    driver.play({"useTouch", "click Tower_Button_Normal"});
    // With touch, a dragged tower is placed one column to the left of the finger, where it can be
    // seen: released on column 14, it is built on column 13.
    dragTower(LASER, "14 5");
    driver.run("wait 10");
    ASSERT_EQ(sites(), 1);
    EXPECT_EQ(gui->player._getOwner()._getBuildingTowers()[0]->_getGridTile()->position, (GridPoint{13, 5}));
}

TEST_F(PanelTest, ATapBuildsTheTowerUnderTheFinger) {
    begin();
    // Here the item is chosen first and the finger doesn't drag it, so the tower is built on the
    // very cell that is touched.
    driver.play({"useTouch", "click Tower_Button_Normal", "click Icon_tower_nometal_level1", "wait 10",
                 "press cell 14 5", "wait 3", "release", "wait 10"});
    ASSERT_EQ(sites(), 1);
    EXPECT_EQ(gui->player._getOwner()._getBuildingTowers()[0]->_getGridTile()->position, (GridPoint{14, 5}));
}

// With a touchpad, the pointer may move, press and release within one frame.
TEST_F(PanelTest, AnAllowedTowerRemovesTheHintOfThePreviousCell) {
    begin();
    driver.play({"click Tower_Button_Normal", "click Icon_tower_parez", "move cell 14 6",
                 "waitFor \"Mines need a harvest plant\" 2"});
    const Point plant = gui->view._getStage().localToStage({9.5 * 35, 1.5 * 35});
    // No frame runs between these three calls, so the screen finds the move, the press and the
    // release all at once. The mine must be judged by the new cell, not by the one that showed the
    // hint.
    driver.stage().input.move(plant);
    driver.stage().input.press(plant);
    driver.stage().input.release(plant);
    driver.run("wait 10");
    EXPECT_EQ(sites(), 1);
    EXPECT_FALSE(driver.isShown("\"Mines need a harvest plant\""));
}

TEST_F(PanelTest, OnlyMinesShowTheHintAboutHarvestPlants) {
    begin();
    gui->world._getMapLogic()._getMapObjectByPosition({14, 6}).buildBit = 0;  // no tower can be built there
    driver.play({"click Tower_Button_Normal", "click Icon_tower_nometal_level1", "move cell 14 6", "wait 5"});
    EXPECT_FALSE(driver.isShown("\"Mines need a harvest plant\""));
    // The same cell does show the hint for a mine, so its absence above is due to the kind of
    // tower.
    driver.play({"click Icon_tower_parez", "move cell 14 6", "waitFor \"Mines need a harvest plant\" 5"});
}

TEST_F(PanelTest, ATowerWhoseTileWasTakenMeanwhileCostsNothing) {
    begin();
    driver.run("click Tower_Button_Normal");
    dragTower(LASER, "14 5");
    // The order has been given but not yet carried out. Filling the tile now makes it fail in the
    // simulation, after the screen has accepted it.
    gui->world._getMapLogic()._tileFilled({14, 5});
    const int before = gold();
    driver.run("wait 30");
    // Not an exact comparison, because income may arrive during the wait.
    EXPECT_GE(gold(), before);
    EXPECT_EQ(sites(), 0);
    dragTower(LASER, "14 6");  // the tower's icon can be dragged again
    driver.run("wait 10");
    EXPECT_EQ(sites(), 1);
}

TEST_F(PanelTest, ConstructionWithoutGoldIsOnlySlower) {
    begin();
    // Removes the whole units of gold. A fraction may remain, as gold() cuts it off.
    gui->player._getResourceLogic()._substractGold(gold());
    driver.run("click Tower_Button_Normal");
    dragTower(LASER, "14 5");
    driver.run("wait 200");  // with gold, the tower would be finished by now
    EXPECT_EQ(sites(), 1);
    driver.run("wait 700");
    EXPECT_EQ(towers(), 1);
    EXPECT_EQ(takeMessages(), "");
}

TEST_F(PanelTest, ConstructionCanBePausedContinuedAndCancelled) {
    begin();
    driver.run("click Tower_Button_Normal");
    dragTower(LASER, "14 5");
    const int before = gold();
    // Keeps the icon pressed until the buttons for the production appear, then releases over one
    // of them. The wait lets the order take effect.
    const auto holdFor = [&](const char* button) {
        driver.run("hold Icon_tower_nometal_level1 8");
        driver.run(std::string("release ") + button);
        driver.run("wait 10");
    };
    driver.run("wait 30");
    dragTower(LASER, "14 6");
    EXPECT_EQ(takeMessages(), "One at a time: Laser tower is still being built.");
    holdFor("Button_Production_Pause_Normal");
    EXPECT_EQ(takeMessages(), "");
    EXPECT_TRUE(driver.isShown("GUI_Pause_Icon"));
    const int paused = gold();
    // Part of the price has been paid by the time of the pause.
    EXPECT_LT(paused, before);
    // The wait would be enough to finish a tower. While construction is paused, it must neither go
    // on nor cost gold.
    driver.play({"move Icon_tower_nometal_level1", "waitFor \"Hold to go on or cancel\" 30", "wait 200"});
    EXPECT_GE(gold(), paused);
    EXPECT_EQ(towers(), 0);
    holdFor("Button_Production_Continue_Normal");
    EXPECT_FALSE(driver.isShown("GUI_Pause_Icon"));
    holdFor("Button_Production_Cancel_Normal");
    EXPECT_EQ(sites(), 0);
    // Cancelling returns what was paid, so there is at least as much gold as before construction.
    EXPECT_GE(gold(), before);
    EXPECT_FALSE(driver.isShown("GUI_Selected"));
}

TEST_F(PanelTest, ReachedLimitsAreReported) {
    begin();
    EntityLimiter& limiter = gui->player._getLimiter();
    // Registers entities that don't exist until each kind is refused, which reaches the limits
    // without building anything.
    for (const auto& kind : gui->player._getEntityFactories())
        while (limiter._canBuild(*kind)) limiter._entityAdded(*kind);
    driver.run("click Tower_Button_Normal");
    EXPECT_TRUE(driver.isShown("\"100/100\""));
    dragTower(LASER, "14 5");
    EXPECT_EQ(takeMessages(), "Tower limit reached.");
    driver.play({"click Unit_Button_Normal", "click Icon_Light_Level1", "wait 10"});
    EXPECT_EQ(takeMessages(), "Unit limit reached.");
}

TEST_F(PanelTest, LosingALifeSoundsTheAlarm) {
    begin();
    ResourceLogic& resources = gui->player._getResourceLogic();
    resources._removeLifes(1);
    EXPECT_EQ(sounds.sirens, 1);
    // Setting the number of lives directly must not sound the alarm a second time.
    resources._getResourceContainer()._setLifes(20);
    EXPECT_EQ(sounds.sirens, 1);
}

TEST_F(PanelTest, ReleasingASwipeOverAButtonOrdersNoUnits) {
    begin();
    // The pointer is released 25 to the right of the button's middle. This must count as the
    // button, not as a swipe that orders units.
    driver.play({"click Unit_Button_Normal", "click Icon_Light_Level1", "wait 10", "hold Icon_Light_Level1 8",
                 "release Button_Production_Pause_Normal + 25 0", "wait 10"});
    EXPECT_TRUE(driver.isShown("GUI_Pause_Icon"));
    EXPECT_FALSE(driver.isShown("Background_TextField_Button2"));
}

// Checks the number of waiting units after each swipe. The unit that is being produced doesn't count.
TEST_F(PanelTest, SwipesOrderAndCancelUnits) {
    begin();
    driver.run("click Unit_Button_Normal");
    // Each swipe starts from the result of the one before. The first orders five units, of which
    // one is in production and 4 wait. The swipe by -40 cancels three, leaving 1, and 85 adds
    // fifteen, giving 16. The long swipes stop at 35, and -85 takes fifteen away again.
    const struct {
        int distance;
        const char* waiting;
    } cases[] = {{50, "4"}, {-40, "1"}, {85, "16"}, {200, "35"}, {200, "35"}, {-85, "20"}, {-200, ""}};
    for (const auto& [distance, waiting] : cases) {
        SCOPED_TRACE(distance);
        driver.run("hold Icon_Medium_Level1 6");
        // The swipe is measured from where the icon is being held, so the target is relative to
        // the pointer.
        const Point at = driver.stage().pointer();
        driver.stage().input.move({at.x + distance, at.y});
        driver.play({"wait 2", "release", "wait 3"});
        // An empty string stands for no waiting units, in which case the field with the number
        // must be hidden.
        EXPECT_EQ(driver.isShown("Background_TextField_Button2"), *waiting != 0);
        EXPECT_TRUE(!*waiting || driver.isShown('"' + std::string(waiting) + '"'));
    }
    // The last swipe cancelled more units than were waiting. This pauses the unit in production until a tap.
    driver.run("wait 10");
    EXPECT_TRUE(driver.isShown("GUI_Pause_Icon"));
    driver.play({"click Icon_Medium_Level1", "wait 10"});
    EXPECT_FALSE(driver.isShown("GUI_Pause_Icon"));
    driver.run("click Tower_Button_Normal");
    EXPECT_TRUE(driver.isShown("progress")) << "the progress must also be shown while the menu is closed";
    driver.run("wait 120");
    EXPECT_FALSE(driver.isShown("progress"));
    // Only the unit that was in production is finished, as the waiting ones were cancelled.
    EXPECT_EQ(gui->player._getContainer("Tank")->_count(), 1);

    driver.play({"click Unit_Button_Normal", "hold Icon_Medium_Level1 6"});
    const Point at = driver.stage().pointer();
    driver.stage().input.move({at.x + 50, at.y});
    driver.run("wait 2");
    // The menu closes while the button is still down. The release that follows must order nothing.
    gui->panels._closeAll();
    driver.play({"release", "wait 10"});
    EXPECT_FALSE(driver.isShown("progress")) << "closing the menu must cancel the swipe";
}

TEST_F(PanelTest, OpeningAMenuClosesTheOthersAndSomeLevelsDisableMenus) {
    begin();
    driver.play({"click Tower_Button_Normal", "click Unit_Button_Normal"});
    EXPECT_TRUE(driver.isShown("Unit_Button_Selected") && driver.isShown("Tower_Button_Normal"));
    EXPECT_TRUE(driver.isShown("Background_Popuplation_Limints"));
    driver.run("click Portal_Button_Normal");
    EXPECT_FALSE(driver.isShown("Background_Popuplation_Limints"));
    begin("1024x768", "camp1lev1 easy");
    EXPECT_TRUE(driver.isShown("Unit_Button_Disabled"));
    driver.run("click 976 672");  // the position of the disabled button
    EXPECT_FALSE(driver.isShown("Icon_Light_Level1"));
}

// The build cursor checks many cells in each frame, which must not affect the simulation.
TEST_F(PanelTest, TheBuildCursorDoesNotChangeTheBattle) {
    // One hash for each run. The runs differ only in whether a tower is chosen, so any difference
    // between the hashes comes from the cursor.
    uint64_t hashes[2];
    for (const bool hasCursor : {false, true}) {
        begin("1280x752", "camp1lev4 easy");
        driver.run("orders tests/tools/wins/camp1lev4_easy.txt");
        driver.run("click Tower_Button_Normal");
        if (hasCursor) driver.run("click Icon_tower_nometal_level1");
        for (int i = 0; gui->world._getCurrentTick() < 3000; ++i) {
            // Both runs follow the same path over many cells. For i = 25, x is 300 + 925 % 900 =
            // 325 and y is 20 + 275 = 295.
            driver.stage().input.move({300.0 + i * 37 % 900, 20.0 + i * 11 % 500});
            driver.frame();
        }
        // Makes sure that the cursor was really there in the second run and missing in the first.
        EXPECT_EQ(driver.isShown("Gui_BuildPlace_BuildGrid"), hasCursor);
        hashes[hasCursor] = gui->world.hash();
    }
    EXPECT_EQ(hashes[0], hashes[1]);
}

// Collects the radii of all rings at any depth, in the order of the children. Half the width of a
// ring's bounds is its radius including the line.
std::vector<int> ringsIn(const Container& container) {
    std::vector<int> radii;
    for (const DisplayObject* const child : container.children()) {
        if (dynamic_cast<const RangeRing*>(child)) radii.push_back(toInt32(child->localBounds().width / 2));
        if (const auto* const inner = dynamic_cast<const Container*>(child))
            for (const int radius : ringsIn(*inner)) radii.push_back(radius);
    }
    return radii;
}

TEST(Ranges, TheSelectedTowerAndTheTowerUnderThePointerShowTheirRange) {
    Driver driver;
    driver.play({"battle camp1lev5 easy", "order build TowerFactoryNoMetalLevel1Continual 14 6", "wait 150",
                 "order build TowerFactoryMetalLevel1 17 9", "wait 250"});
    // Towers are numbered in the order in which they were built: 0 stands on 14 6 and 1 on 17 9.
    const auto reach = [&](int tower) {
        const RangeBasic& range =
            driver.battle().player._getOwner()._getTowers().at(tower)->_getFireModules()[0]->_getRange();
        return range._getFireRangeArea()._getMaxRangeKeeper()._getActualValue() + 1;  // half the line's width
    };
    // The actions follow one another in one battle, and a selection lasts until another click. A
    // tower that is both selected and under the pointer has one ring, not two. The ring of the
    // sold tower stays until the order is carried out. The radii are calculated before the first
    // action, while both towers exist.
    const struct {
        const char* action;
        std::vector<int> rings;
    } cases[] = {{"click cell 17 9", {reach(1)}},
                 {"move cell 14 6", {reach(1), reach(0)}},
                 {"move cell 17 9", {reach(1)}},
                 {"click cell 12 9", {}},
                 {"move cell 14 6", {reach(0)}},
                 {"order sell 14 6", {reach(0)}},
                 {"wait 10", {}}};
    for (const auto& [action, rings] : cases) {
        driver.run(action);
        EXPECT_EQ(ringsIn(driver.battle().view._getStage()), rings) << action;
    }
}

// Builds the towers of a recorded victory by mouse, without buying upgrades.
TEST_F(PanelTest, ALevelCanBeWonWithTowersBuiltByMouse) {
    begin("1280x752", "camp1lev1 easy");
    driver.run("click Tower_Button_Normal");
    // Translates the kinds in the recording to icons in the menu. at() below throws for a kind
    // that isn't listed.
    const std::map<std::string, std::string> icons{{"TowerFactoryNoMetalLevel1Continual", LASER},
                                                   {"TowerFactoryMetalLevel1", "Icon_tower_metal_level1"},
                                                   {"TowerFactoryParez", MINE}};
    for (const auto& [tick, order] : readOrders("tests/tools/wins/camp1lev1_easy.txt")) {
        std::istringstream words(order);
        std::string verb, kind, cell;
        words >> verb >> kind;
        // The rest of the line is the cell, such as "14 6". Skipping the space first keeps it out
        // of the text.
        std::getline(words >> std::ws, cell);
        if (verb != "build") continue;
        // Recorded ticks count from the start of the battle, so only the difference is waited for:
        // an order for tick 500 at tick 480 waits 20.
        driver.run("wait " + std::to_string(tick - gui->world._getCurrentTick()));
        driver.run("waitUntilGone GUI_Selected 500");  // only one tower is built at a time
        dragTower(icons.at(kind), cell);
    }
    EXPECT_EQ(takeMessages(), "");
    // Stop at the end of the battle: the screen must not outlive it.
    for (int left = 250; left > 0 && loser.empty(); --left) driver.run("wait 100");
    EXPECT_EQ(loser, "Player2");
}

}  // namespace
}  // namespace qor
