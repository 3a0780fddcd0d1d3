/*
 * Drives the battle screen with scripted input and checks how units that wait in the base are
 * assigned to portals, which route they get and which of them leave. The fixture's begin() starts
 * a battle, fills the base and opens the portal menu. The tests then press, drag and release the
 * pointer, and read back the allocated numbers, the owner's units in the field or the waypoints of
 * the unit sent last. The final test leaves the screen out and calls the container of assigned
 * units directly.
 */
#include <fmt/format.h>
#include <gtest/gtest.h>

#include "tools/drive/driver.h"
#include "world/battle_fixture.h"
#include "world/config/entity_factory.h"
#include "world/entities/entity.h"
#include "world/entities/move.h"

using namespace qor;

namespace {

constexpr const char* BUGGY = "UnitFactoryLightBuggy";
constexpr const char* BUGGY_ICON = "Icon_Light_Level3";

class PortalsMenu : public testing::Test {
protected:
    // Starts a battle with buggies that wait in the base, and opens the portal menu.
    void begin(int buggies) {
        // The layout is fixed because many tests press at pixel positions, which fit only this
        // screen.
        game.play({"layout 1280x752", "battle camp1lev5 easy"});
        // The buggies go straight into the container, so a test needn't order them and wait for
        // production. With 0, the loop adds none.
        Player& player = game.battle().player;
        while (buggies-- > 0) player._addUnitToEntityContainer(SmallBattle::made(player, BUGGY));
        game.play({"click Portal_Button_Normal", "wait 20"});
    }
    int allocated(int portal) { return game.battle().portalUnits(BUGGY)._allocated(portal); }
    // Adds a waypoint by dragging the line of the route.
    void pull(GridPoint from, GridPoint to) {
        // Takes cells, not pixels. The route must already run through the first cell, so a second
        // pull has to start on the line as the first pull has bent it.
        game.run(fmt::format("press cell {} {}", from._x, from._y));
        game.run(fmt::format("move cell {} {}", to._x, to._y));
        game.play({"wait 3", "release", "wait 3"});
    }
    size_t sentUnits() { return game.battle().player._getOwner()._getUnits().size(); }
    // The waypoints of the unit that was sent last, without the enemy's base.
    std::vector<GridPoint> cellsToPass() {
        std::vector<GridPoint> cells;
        // The loop advances this local route object, not the unit's move module. back() needs at
        // least one unit in the field.
        RouteClass route =
            game.battle().player._getOwner()._getUnits().back()->_getMoveModule()->_getRouteClass();
        // The last waypoint ends the loop without being added, so a route that nobody edited gives
        // an empty vector.
        for (; !route.isAtLastWaypoint(); route.nextWaypoint()) cells.push_back(route._getPathfindingPoint());
        return cells;
    }

    Driver game;
};

}  // namespace

TEST_F(PortalsMenu, OnlyUnitsAssignedToAPortalAreSent) {
    begin(6);
    const std::string tap = std::string("click ") + BUGGY_ICON;
    game.run(tap);
    EXPECT_TRUE(game.isShown("\"Buggy\"")) << "the unit under the pointer has no tooltip";
    game.run(tap);
    // The taps before this click count for the first portal, the tap after it for portal B: 2 and
    // 1.
    game.run("click \"B\"");
    game.run("wait 12");
    game.run(tap);
    EXPECT_EQ(allocated(0), 2);
    EXPECT_EQ(allocated(1), 1);

    // The second click sends nothing. The unit that is assigned after the order isn't sent either.
    game.play({"click Attack_All_Button_Normal", "click Attack_All_Button_Gray"});
    game.run(tap);
    game.run("wait 300");
    EXPECT_EQ(sentUnits(), 3u);
    EXPECT_EQ(allocated(0), 0);
    EXPECT_EQ(allocated(1), 1);
    game.run("click Attack_Button_Normal");
    // Of 6 buggies, 3 have left and 1 is assigned to B, so 2 stay available. The check runs in
    // every frame because the number must not change even briefly while the fourth unit leaves.
    for (int frames = 0; frames < 200; ++frames) {
        game.frame();
        ASSERT_EQ(game.battle().portalUnits(BUGGY)._available(), 2)
            << "the other units must stay in the base";
    }
    EXPECT_EQ(sentUnits(), 4u);
}

TEST_F(PortalsMenu, ASwipeUpwardAssignsSeveralUnits) {
    begin(6);
    const std::string hold = std::string("hold ") + BUGGY_ICON + " 5";
    game.run(hold);
    game.run(std::string("move ") + BUGGY_ICON + " + 0 -93");  // a swipe by 93 pixels assigns 5 units
    game.play({"wait 2", "release"});
    EXPECT_EQ(allocated(0), 5);
    // The home button gives the assigned units back, so the second swipe starts from 0 again.
    game.play({"click Go_Home_Button_Normal", "wait 2"});
    EXPECT_EQ(allocated(0), 0);

    game.run(hold);
    game.run(std::string("move ") + BUGGY_ICON + " + 0 -93");
    // Escape comes before the release: the pointer is still down when the menu closes, and the
    // late release must not assign the 5 units.
    game.play({"wait 2", "key ESCAPE", "release"});
    EXPECT_EQ(allocated(0), 0) << "closing the menu must cancel the swipe";
}

TEST_F(PortalsMenu, UnitsFollowTheEditedRoute) {
    begin(1);
    // Adds a waypoint, drags it quickly and slowly, and adds a second one that a tap removes again.
    game.play({"press 600 115", "move 600 300", "wait 3", "release", "wait 3"});
    // Each drag starts where the last one ended: (600, 300) to (640, 350) without a move or wait
    // in between, then on to (580, 400) with pauses.
    game.play({"press 600 300", "release 640 350", "wait 3"});
    game.play({"press 640 350", "wait 5", "move 580 400", "wait 3", "release", "wait 3"});
    game.play({"press 900 250", "move 900 100", "wait 2", "release", "wait 3", "click 900 100"});
    game.play({"click Go_Portal_Button_Normal", "click Attack_Button_Normal"});
    // Integer division turns pixels into cells of 35 pixels: BENT is {16, 11} and TAKEN_AWAY is
    // {25, 2}.
    constexpr GridPoint BENT{580 / 35, 400 / 35}, TAKEN_AWAY{900 / 35, 100 / 35};
    bool passed = false;
    for (int frames = 0; frames < 1500 && !passed; ++frames) {
        game.frame();
        for (const Entity* unit : game.battle().player._getOwner()._getUnits()) {
            const GridPoint cell = _screenToGrid(unit->_getLogicalPositionAsIntPoint(), 35);
            passed |= cell == BENT;
            ASSERT_FALSE(cell == TAKEN_AWAY);
        }
    }
    EXPECT_TRUE(passed);
}

TEST_F(PortalsMenu, ControlAddsUpToSixWaypointsAtTheEndAndShiftRemovesAll) {
    begin(2);
    const std::string tap = std::string("click ") + BUGGY_ICON;
    game.run(tap);
    game.run("keydown CONTROL");
    // Seven cells for a limit of six: the last click must only bring up the message.
    const std::vector<GridPoint> cells{{20, 4}, {9, 4}, {20, 7}, {9, 7}, {20, 10}, {9, 10}, {15, 7}};
    for (const GridPoint cell : cells) game.run(fmt::format("click cell {} {}", cell._x, cell._y));
    EXPECT_TRUE(game.isShown("\"A way has no more than 6 points.\""));
    game.play({"keyup CONTROL", "click Attack_Button_Normal", "wait 60"});
    ASSERT_EQ(sentUnits(), 1u);
    // The parentheses matter: with braces, std::vector would deduce a list of two iterators
    // instead of copying the first six cells.
    EXPECT_EQ(cellsToPass(), std::vector(cells.begin(), cells.end() - 1));

    game.run(tap);
    game.play({"key SHIFT", "click Attack_Button_Normal", "wait 60"});
    ASSERT_EQ(sentUnits(), 2u);
    EXPECT_EQ(cellsToPass(), std::vector<GridPoint>());
}

// Units that explode at a tower need a waypoint on it.
TEST_F(PortalsMenu, AWaypointCanBeDraggedOntoATowerButNotCreatedThere) {
    // Two units, because send() is called twice and uses up one each time.
    begin(2);
    game.run("wait 250");  // until the computer has built a tower
    const BattleGui& gui = game.battle();
    // at() throws if no tower stands yet, so the test fails here instead of reading past the end.
    const Entity& tower = *gui.opponent._getOwner()._getTowers().at(0);
    const GridPoint cell = _screenToGrid(tower._getLogicalPositionAsIntPoint(), 35);
    const std::string clickTower = fmt::format("click cell {} {}", cell._x, cell._y);
    const auto send = [&] {
        game.run(std::string("click ") + BUGGY_ICON);
        game.play({"click Attack_Button_Normal", "wait 60"});
        return cellsToPass();
    };
    gui._minimapMoveCameraRequested(tower._getLogicalPositionAsIntPoint());
    pull({36, 4}, cell);
    EXPECT_EQ(send(), std::vector{cell});
    game.run(clickTower);  // removes the waypoint
    // The tap was used up by the waypoint. Had it reached the tower, the info box would have
    // replaced the portal menu.
    EXPECT_TRUE(gui.panels._isOpened(GuiCoordinator::PORTAL_CONTAINER));
    // No waypoint lies on the tower now, so even with Control held the click selects the tower and
    // adds nothing to the route. The empty route below confirms it.
    game.play({"keydown CONTROL", clickTower.c_str(), "keyup CONTROL"});
    EXPECT_TRUE(gui.panels._isOpened(GuiCoordinator::INFOBOX));
    game.play({"click Portal_Button_Normal", "wait 20"});
    EXPECT_EQ(send(), std::vector<GridPoint>());
}

// The waypoint is placed above the finger, where the player can see it.
TEST_F(PortalsMenu, RoutesCanBeEditedByTouch) {
    begin(1);
    game.play({"useTouch", "press 600 115", "move 600 300", "wait 3", "release", "wait 3"});
    game.play({"click Go_Portal_Button_Normal", "click Attack_Button_Normal", "wait 60"});
    ASSERT_EQ(sentUnits(), 1u);
    // The finger ends at (600, 300), which is cell {17, 8}. The expected cell is {17, 7}, one row
    // higher.
    EXPECT_EQ(cellsToPass(), (std::vector<GridPoint>{{595 / 35, 275 / 35}}));
}

TEST_F(PortalsMenu, TwoFingersCantPlaceTwoWaypointsInTheSameCell) {
    begin(1);
    Input& input = game.stage().input;
    const std::vector<Point> begins{{600, 115}, {800, 130}};
    constexpr Point PLACE{600, 300};
    for (int finger = 0; finger < 2; ++finger) input.touchBegin(finger, begins[finger]);
    // Both fingers move before either is lifted, so two drags are under way towards the same
    // place. Only one waypoint may result.
    for (int finger = 0; finger < 2; ++finger) input.touchMove(finger, PLACE);
    game.run("wait 3");
    for (int finger = 0; finger < 2; ++finger) input.touchEnd(finger, PLACE);
    game.play({"click Go_Portal_Button_Normal", "click Attack_Button_Normal", "wait 60"});
    ASSERT_EQ(sentUnits(), 1u);
    EXPECT_EQ(cellsToPass(), (std::vector<GridPoint>{{595 / 35, 275 / 35}}));
}

TEST_F(PortalsMenu, ShiftCanRemoveAWaypointThatTheMouseIsDragging) {
    begin(0);
    // There is no expectation here: the test passes if the frames and the release after Shift run
    // without an error, although the dragged waypoint is gone.
    game.play({"press 700 120", "move 700 200", "release", "press 700 200", "wait 2", "key SHIFT", "wait 5",
               "release"});
}

// Produces units, assigns them to two portals, edits both routes and sends the units, all by mouse.
TEST_F(PortalsMenu, UnitsOfTwoPortalsFollowDifferentRoutes) {
    constexpr const char *RAPTOR = "UnitFactoryAirLevel2", *RAPTOR_ICON = "Icon_Air_Level2";
    game.play({"layout 1280x752", "battle camp1lev5 easy", "wait 30"});
    Player& player = game.battle().player;
    player._getResourceLogic()._addExperiences(100'000);  // as much as in a long battle
    game.run("wait 30");
    game.run("order buy Air2 1");

    game.play({"wait 10", "click Unit_Button_Normal", "wait 20"});
    for (const char* icon : {BUGGY_ICON, BUGGY_ICON, BUGGY_ICON, RAPTOR_ICON, RAPTOR_ICON, RAPTOR_ICON})
        game.run(std::string("click ") + icon);
    const auto home = [&](const char* factory) { return player._getContainer(factory)->_count(); };
    // Waits until all six units are home, but no longer than 1500 frames. The assertion after it
    // keeps a failed production apart from a wrong route.
    for (int frames = 0; home(BUGGY) + home(RAPTOR) < 6 && frames < 1500; ++frames) game.frame();
    ASSERT_EQ(home(BUGGY) + home(RAPTOR), 6);

    const std::vector<GridPoint> onGround{{36, 12}, {45, 2}}, inTheAir{{40, 14}, {58, 14}};
    game.play({"click Portal_Button_Normal", "wait 20", "press 200 690", "wait 2", "release"});
    for (int i = 0; i < 3; ++i) game.run(std::string("click ") + BUGGY_ICON);
    pull({36, 4}, onGround[0]);
    pull({41, 11}, onGround[1]);
    // From here on, taps and pulls belong to the second portal.
    game.play({"click \"B\"", "wait 12"});
    for (int i = 0; i < 3; ++i) game.run(std::string("click ") + RAPTOR_ICON);
    pull({40, 6}, inTheAir[0]);
    pull({56, 10}, inTheAir[1]);
    game.run("click Attack_All_Button_Normal");

    std::map<const Entity*, size_t> passed;
    for (int frames = 0; frames < 1300; ++frames) {
        game.frame();
        for (const Entity* unit : player._getOwner()._getUnits()) {
            const auto& cells = unit->_getParentFactory()._getFactoryName() == RAPTOR ? inTheAir : onGround;
            size_t& next = passed[unit];
            const GridPoint cell = _screenToGrid(unit->_getLogicalPositionAsIntPoint(), 35);
            // Counts a waypoint only if it is the next one due, so passing them in the wrong order
            // leaves the count below 2. The size check comes first because next equals the size
            // after the last waypoint.
            if (next < cells.size() && cell == cells[next]) ++next;
        }
    }
    EXPECT_EQ(passed.size(), 6u);
    for (const auto& [unit, count] : passed)
        EXPECT_EQ(count, 2u) << unit->_getParentFactory()._getFactoryName();
}

TEST(PortalUnits, AssignedUnitsAreNotAvailableToOtherPortals) {
    SmallBattle battle({unitType("Unit", 1, 1)});
    UnitsContainer waiting("Unit");
    // The container keeps looking at the waiting units: a unit popped from them lowers
    // _available() without a call here.
    PortalUnitsContainer units(waiting, 2);
    const auto numbers = [&] {
        return std::vector{units._allocated(0), units._allocated(1), units._available()};
    };
    for (int i = 0; i < 4; ++i) waiting._addUnit(SmallBattle::made(*battle.left, "Unit"));
    units._allocate(0, 3);
    // Only 1 of the 4 units is left after portal 0 took 3, so the request for 5 is cut to 1.
    units._allocate(1, 5);
    EXPECT_EQ(numbers(), (std::vector{3, 1, 0}));
    waiting._popUnit();  // a unit leaves because of an earlier order
    // 3 units wait but 4 are assigned, so -1 are available and this request adds nothing.
    units._allocate(1, 1);
    EXPECT_EQ(numbers(), (std::vector{3, 1, -1}));
    units._release(0, 2);
    // Portal 1 has a single unit, so releasing 5 stops at 0. Of the 3 waiting units, 1 remains
    // assigned and 2 are available.
    units._release(1, 5);
    EXPECT_EQ(numbers(), (std::vector{1, 0, 2}));
}
