/*
 * Plays the older battle screen by mouse: units are made, shared out between portals, led over
 * chosen cells and sent, and an upgrade is bought. The fixture opens a level with the portal menu,
 * and its helpers turn places and cells into driver commands. Results are read from the game's
 * state, not from the screen: units at home, units allocated to a portal, and the route of each
 * unit on its way.
 */
#include <fmt/format.h>
#include <gtest/gtest.h>

#include "tools/drive/driver.h"
#include "world/entities/entity.h"
#include "world/entities/move.h"
#include "world/upgrades/rpg_logic.h"

using namespace qor;

namespace {

constexpr const char* BUGGY = "UnitFactoryLightBuggy";
// Positions in pixels, which fit the layout that the fixture's constructor sets before opening the
// menu.
constexpr const char *AT_HOME = "613 696", *IN_PORTAL = "613 626";  // its places in the menu

class OlderPortals : public testing::Test {
protected:
    OlderPortals() { game.play({"layout 1280x752", "older camp1lev5 easy", "click Portal_Button_Normal"}); }

    int atHome() { return game.battle().player._getContainer(BUGGY)->_count(); }
    int allocated(int portal) { return game.battle().portalUnits(BUGGY)._allocated(portal); }
    void click(const char* place, int times) {
        while (times-- > 0) game.run(std::string("click ") + place);
    }
    void drag(GridPoint from, GridPoint to) {
        game.run(fmt::format("move cell {} {}", from._x, from._y));
        game.run(fmt::format("press cell {} {}", from._x, from._y));
        game.run(fmt::format("move cell {} {}", to._x, to._y));
        game.play({"wait 2", "release", "wait 2"});
    }
    void build(int units) {
        click(AT_HOME, units);
        for (int frames = 0; atHome() < units && frames < 1500; ++frames) game.frame();
        // A failed assertion leaves only this helper. The test that called it goes on.
        ASSERT_EQ(atHome(), units);
    }
    const std::vector<Entity*>& onTheirWay() { return game.battle().player._getOwner()._getUnits(); }
    // The cells that a unit is to pass before the enemy's base.
    static std::string wayOf(const Entity& unit) {
        // A copy, so stepping through the waypoints doesn't move the unit's own route on. The last
        // waypoint is left out, which makes a straight way an empty string.
        RouteClass route = unit._getMoveModule()->_getRouteClass();
        std::string way;
        for (; !route.isAtLastWaypoint(); route.nextWaypoint())
            way += fmt::format("{},{} ", route._getPathfindingPoint()._x, route._getPathfindingPoint()._y);
        return way;
    }
    // Uses up one unit from home per call, and reads the way of the newest unit.
    std::string wayOfTheNext() {
        click(IN_PORTAL, 1);
        game.play({"click Attack_Button_Normal", "wait 60"});
        return wayOf(*onTheirWay().back());
    }

    Driver game;
};

}  // namespace

// Made, shared out, led on ways of their own and sent: all by mouse.
TEST_F(OlderPortals, FourUnitsAttackOnTwoBentWays) {
    click(AT_HOME, 5);
    game.run("keydown CONTROL");
    click(AT_HOME, 1);  // one is taken back
    game.run("keyup CONTROL");
    game.run("wait 800");
    ASSERT_EQ(atHome(), 4);

    click(IN_PORTAL, 3);
    // A click at home takes one of the three units back from the portal, which leaves two.
    click(AT_HOME, 1);
    EXPECT_EQ(allocated(0), 2);
    drag({20, 4}, {20, 8});
    // Picks the point up where the first drag dropped it, so the way has one bend, at 22,10.
    drag({20, 8}, {22, 10});
    game.play({"click \"B\"", "wait 2"});
    click(IN_PORTAL, 2);
    drag({20, 6}, {20, 2});
    EXPECT_EQ(allocated(1), 2);
    game.play({"click Attack_All_Button_Normal", "wait 120"});
    EXPECT_EQ(allocated(0) + allocated(1) + atHome(), 0);
    // A set, because units from the same portal share a way: four units give two entries.
    std::set<std::string> ways;
    for (const Entity* unit : onTheirWay()) ways.insert(wayOf(*unit));
    EXPECT_EQ(ways, (std::set<std::string>{"22,10 ", "20,2 "}));
}

TEST_F(OlderPortals, AWayHasFourPointsAtMost) {
    build(3);
    game.run("keydown CONTROL");
    // The fifth cell, 16 8, is beyond the limit and must be missing from the way.
    for (const char* cell : {"12 4", "20 4", "20 12", "12 12", "16 8"})
        click((std::string("cell ") + cell).c_str(), 1);
    game.run("keyup CONTROL");
    EXPECT_EQ(wayOfTheNext(), "12,4 20,4 20,12 12,12 ");
    // Two clicks on a point remove it and keep the order of the others. SHIFT below removes all
    // points.
    click("cell 20 4", 2);
    EXPECT_EQ(wayOfTheNext(), "12,4 20,12 12,12 ");
    game.run("key SHIFT");
    EXPECT_EQ(wayOfTheNext(), "");
}

TEST_F(OlderPortals, OneClickBuysAnUpgrade) {
    Player& player = game.battle().player;
    player._getResourceLogic()._addExperiences(150);  // enough for the second level
    game.play({"wait 30", "click 220 15", "wait 2", "click 350 118", "wait 10"});
    ASSERT_EQ(player._getRpgLogic()._getPurchasedUpgrades().size(), 1u);
    EXPECT_EQ(player._getRpgLogic()._getPurchasedUpgrades()[0]->groupId, "nometal");
}
