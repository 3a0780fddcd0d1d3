/*
 * Plays a battle with the legacy panels and checks how units are assigned to portals and sent
 * along routes that the player edits by mouse and keyboard. Units are added directly, assigned and
 * sent by clicks, and then the route of each sent unit is read from the simulation. The routes are
 * compared as texts of cells, so that the edits on the screen are checked by their effect on
 * units.
 */
#include <fmt/format.h>
#include <gtest/gtest.h>

#include "tools/drive/driver.h"
#include "world/config/entity_factory.h"
#include "world/entities/move.h"

using namespace qor;

namespace {

constexpr const char* BUGGY = "UnitFactoryLightBuggy";

class LegacyPanels : public testing::Test {
protected:
    LegacyPanels() {
        game.play({"layout 1280x752", "legacyBattle camp1lev5 easy", "click Portal_Button_Normal"});
    }

    int atHome() { return game.battle().player._getContainer(BUGGY)->_count(); }
    int allocated(int portal) { return game.battle().portalUnits(BUGGY)._allocated(portal); }
    // Moves to the start before pressing, so that the pointer is already over the route, and waits
    // before the release so that the drag is processed at its target.
    void drag(GridPoint from, GridPoint to) {
        game.run(fmt::format("move cell {} {}", from._x, from._y));
        game.run(fmt::format("press cell {} {}", from._x, from._y));
        game.run(fmt::format("move cell {} {}", to._x, to._y));
        game.play({"wait 2", "release", "wait 2"});
    }
    // Puts units into the player's store without producing them.
    void addUnits(int count) {
        Player& player = game.battle().player;
        while (count-- > 0)
            player._addUnitToEntityContainer(player._getEntityFactoryByFactoryName(BUGGY)->_createEntity());
    }
    const std::vector<Entity*>& sentUnits() { return game.battle().player._getOwner()._getUnits(); }
    // The waypoints of a unit, without the enemy's base.
    static std::string routeOf(const Entity& unit) {
        // A copy, so that stepping through it doesn't advance the unit on its own route.
        RouteClass route = unit._getMoveModule()->_getRouteClass();
        std::string cells;
        // Stops at the last waypoint without writing it, since that one is the enemy's base. A
        // direct route therefore gives an empty text.
        for (; !route.isAtLastWaypoint(); route.nextWaypoint())
            cells += fmt::format("{},{} ", route._getPathfindingPoint()._x, route._getPathfindingPoint()._y);
        return cells;
    }
    // Sends one new unit by mouse and returns its route. The newest unit is the last in the list.
    std::string routeOfNextUnit() {
        addUnits(1);
        game.play({"click Go_Portal_Button_Normal", "click Attack_Button_Normal", "wait 60"});
        return routeOf(*sentUnits().back());
    }

    Driver game;
};

}  // namespace

// Assigns units to two portals, edits both routes and sends the units, all by mouse.
TEST_F(LegacyPanels, UnitsFollowTheEditedRoutesOfTwoPortals) {
    addUnits(2);
    // Sending the units home must empty the portal again; the next click assigns both at once.
    game.play({"click Go_Portal_Button_Normal", "click Go_Home_Button_Normal"});
    EXPECT_EQ(allocated(0), 0);
    game.run("click Go_Portal_Button_Normal");
    EXPECT_EQ(allocated(0), 2);
    // The first drag pulls a new waypoint out of the route, and the second moves that same
    // waypoint, so only 22,10 remains.
    drag({20, 4}, {20, 8});
    drag({20, 8}, {22, 10});
    addUnits(2);
    // Selects the second portal, whose route is edited independently of the first.
    game.play({"click \"B\"", "wait 2", "click Go_Portal_Button_Normal"});
    drag({20, 6}, {20, 2});
    EXPECT_EQ(allocated(1), 2);
    game.play({"click Attack_All_Button_Normal", "wait 120"});
    // All four units must have left both the portals and the store.
    EXPECT_EQ(allocated(0) + allocated(1) + atHome(), 0);
    // A set drops duplicates: four units with two different routes show that both units of a
    // portal got the same one.
    std::set<std::string> routes;
    for (const Entity* unit : sentUnits()) routes.insert(routeOf(*unit));
    EXPECT_EQ(routes, (std::set<std::string>{"22,10 ", "20,2 "}));
}

TEST_F(LegacyPanels, ARouteHasAtMostFourWaypoints) {
    // With CONTROL held, each click appends a waypoint. The fifth click, on 16 8, is ignored.
    game.run("keydown CONTROL");
    for (const char* cell : {"12 4", "20 4", "20 12", "12 12", "16 8"})
        game.run(std::string("click cell ") + cell);
    game.run("keyup CONTROL");
    EXPECT_EQ(routeOfNextUnit(), "12,4 20,4 20,12 12,12 ");
    // Two clicks on a waypoint remove it; the others keep their order and stay for units sent
    // later.
    game.play({"click cell 20 4", "click cell 20 4"});
    EXPECT_EQ(routeOfNextUnit(), "12,4 20,12 12,12 ");
    // SHIFT clears the whole route, so the next unit goes straight to the base.
    game.run("key SHIFT");
    EXPECT_EQ(routeOfNextUnit(), "");
}
