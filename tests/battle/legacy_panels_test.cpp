#include <fmt/format.h>
#include <gtest/gtest.h>

#include "tools/drive/driver.h"
#include "world/config/entity_factory.h"
#include "world/entities/move.h"

using namespace qor;

namespace {

constexpr const char* BUGGY = "UnitFactoryLightBuggy";

class OlderPortals : public testing::Test {
protected:
    OlderPortals() {
        game.play({"layout 1280x752", "legacyBattle camp1lev5 easy", "click Portal_Button_Normal"});
    }

    int atHome() { return game.battle().player._getContainer(BUGGY)->_count(); }
    int allocated(int portal) { return game.battle().portalUnits(BUGGY)._allocated(portal); }
    void drag(GridPoint from, GridPoint to) {
        game.run(fmt::format("move cell {} {}", from._x, from._y));
        game.run(fmt::format("press cell {} {}", from._x, from._y));
        game.run(fmt::format("move cell {} {}", to._x, to._y));
        game.play({"wait 2", "release", "wait 2"});
    }
    void addUnits(int count) {
        Player& player = game.battle().player;
        while (count-- > 0)
            player._addUnitToEntityContainer(player._getEntityFactoryByFactoryName(BUGGY)->_createEntity());
    }
    const std::vector<Entity*>& onTheirWay() { return game.battle().player._getOwner()._getUnits(); }
    // The cells that a unit is to pass before the enemy's base.
    static std::string wayOf(const Entity& unit) {
        RouteClass route = unit._getMoveModule()->_getRouteClass();
        std::string way;
        for (; !route.isAtLastWaypoint(); route.nextWaypoint())
            way += fmt::format("{},{} ", route._getPathfindingPoint()._x, route._getPathfindingPoint()._y);
        return way;
    }
    std::string wayOfTheNext() {
        addUnits(1);
        game.play({"click Go_Portal_Button_Normal", "click Attack_Button_Normal", "wait 60"});
        return wayOf(*onTheirWay().back());
    }

    Driver game;
};

}  // namespace

// Shared out, led on ways of their own and sent: all by mouse.
TEST_F(OlderPortals, FourUnitsAttackOnTwoBentWays) {
    addUnits(2);
    game.play({"click Go_Portal_Button_Normal", "click Go_Home_Button_Normal"});
    EXPECT_EQ(allocated(0), 0);
    game.run("click Go_Portal_Button_Normal");
    EXPECT_EQ(allocated(0), 2);
    drag({20, 4}, {20, 8});
    drag({20, 8}, {22, 10});
    addUnits(2);
    game.play({"click \"B\"", "wait 2", "click Go_Portal_Button_Normal"});
    drag({20, 6}, {20, 2});
    EXPECT_EQ(allocated(1), 2);
    game.play({"click Attack_All_Button_Normal", "wait 120"});
    EXPECT_EQ(allocated(0) + allocated(1) + atHome(), 0);
    std::set<std::string> ways;
    for (const Entity* unit : onTheirWay()) ways.insert(wayOf(*unit));
    EXPECT_EQ(ways, (std::set<std::string>{"22,10 ", "20,2 "}));
}

TEST_F(OlderPortals, AWayHasFourPointsAtMost) {
    game.run("keydown CONTROL");
    for (const char* cell : {"12 4", "20 4", "20 12", "12 12", "16 8"})
        game.run(std::string("click cell ") + cell);
    game.run("keyup CONTROL");
    EXPECT_EQ(wayOfTheNext(), "12,4 20,4 20,12 12,12 ");
    game.play({"click cell 20 4", "click cell 20 4"});
    EXPECT_EQ(wayOfTheNext(), "12,4 20,12 12,12 ");
    game.run("key SHIFT");
    EXPECT_EQ(wayOfTheNext(), "");
}
