#include <gtest/gtest.h>

#include "battle_fixture.h"
#include "world/opponent/mission_language.h"

using namespace qor;

namespace {

const std::string ZABAK = "UnitFactoryLightLevel1";

// The computer plays the right side.
class OpponentTest : public testing::Test {
protected:
    // All that a wave does when it begins.
    void begin(Wave& wave) {
        Script script{{wave}, {}};
        for (const MissionAction& action : wave.actions)
            action.make({battle.right->_getOwner(), battle.world->_getCurrentTick(), &script})->_execute();
        wave = script.waves[0];
    }
    static Wave wave(const std::string& lanes, const std::string& units, const std::string& actions) {
        return makeWaves({{"1", 100, lanes, units, actions}}, NORMAL).front();
    }

    static std::vector<std::shared_ptr<TowerFactorySettings>> types() {
        auto tower = towerType("Tower", 100);
        tower->fire = {weapon<AttackFactoryBasic>(0, 30, 100)};
        return {tower, towerType("TowerFactoryParez", 100), unitType(ZABAK, 25, 0)};
    }

    SmallBattle battle{types()};
};

}  // namespace

TEST_F(OpponentTest, LeadsItsLanesOverTheNearestTowers) {
    // Whole cells from the lane's start, 28,1: 4, 13, 13, 23 and 7.
    for (const GridPoint cell : {GridPoint{24, 3}, GridPoint{15, 3}, GridPoint{15, 1}})
        battle.tower(*battle.left, "Tower", cell);
    battle.tower(*battle.left, "TowerFactoryParez", {5, 3});
    battle.tower(*battle.left, "Tower", {26, 8})._getGridTile()->walkable = false;

    const struct {
        const char *lane, *search, *led;
    } cases[] = {
        {"28,1 20,1 10,1", "search 3 way1",
         "28,1 24,3 20,1 15,1 15,3 10,1 0,5"},  // the later of equal ones first
        {"28,1 20,1 10,1", "search 9 all", "28,1 24,3 20,1 15,1 15,3 10,1 5,3 0,5"},
        {"28,1 20,1 10,1", "search 2 way1 anyTile", "28,1 24,3 26,8 20,1 10,1 0,5"},
        {"28,1 20,1 10,1", "search 2 way1 by type distance", "28,1 24,3 20,1 10,1 5,3 0,5"},
        {"28,1 20,1 10,1", "search 0 way1", "28,1 20,1 10,1 0,5"},
        {"28,1", "search 3 way1", "28,1 24,3 15,1 15,3 0,5"},
    };
    for (const auto& [lane, search, led] : cases) {
        Wave searching = wave(lane, "", search);
        searching.lanes[0].points.push_back({{0, 5}, {}, true, true, {}});
        begin(searching);
        const std::vector<LanePoint>& points = searching.lanes[0].points;
        std::string cells;
        for (const LanePoint& point : points)
            cells += (cells.empty() ? "" : " ") + std::to_string(point.cell._x) + "," +
                     std::to_string(point.cell._y);
        EXPECT_EQ(cells, led) << search;
        EXPECT_TRUE(points.back().finishPlace);
    }
}

// Each draw takes one number, and sees what the draws before it have done.
TEST_F(OpponentTest, MovesThoseStillToComeToTheLaneDrawn) {
    Wave drawing = wave("1,1; 2,2; 3,3", "Zabak 2 (1, 12) 0 2", "draw way1: way2; draw way2: way3");
    drawing.sent = 1;
    Random expected = battle.world->_getRandom();
    begin(drawing);
    std::vector<int> lanes;
    for (const WaveItem& item : drawing.items) lanes.push_back(item.lane);
    EXPECT_EQ(lanes, (std::vector{0, 2, 2, 2}));
    for (int i = 0; i < 2; ++i) expected.real();
    EXPECT_EQ(battle.world->_getRandom().state(), expected.state());
}

// A unit of 25 hit points that shall last like 95 is protected by 73 percent: of 10 points 7 are held off.
TEST_F(OpponentTest, MakesNewUnitsLastLonger) {
    AttackFactoryAbstract& attack =
        battle.tower(*battle.left, "Tower", {5, 5})._getFireModules()[0]->_getAttackFactory();
    const auto taken = [&](Entity& unit) {
        unit._getHurtModule()._hurt({10, &attack});
        return 25 - unit._getHurtModule()._getHealthClass()._getActualHitPoints();
    };
    Entity& old = battle.unit(*battle.right, ZABAK, {25, 5});
    for (const auto& [strength, damage] : {std::pair{95, 3}, {30, 9}, {20, 13}}) {
        Wave strong = wave("1,1", "", "Zabak " + std::to_string(strength));
        begin(strong);
        EXPECT_EQ(taken(battle.unit(*battle.right, ZABAK, {25, 5})), damage) << strength;
    }
    EXPECT_EQ(taken(old), 10);
    EXPECT_EQ(taken(battle.unit(*battle.left, ZABAK, {5, 5})), 10);
}
