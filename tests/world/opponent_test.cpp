#include <gtest/gtest.h>

#include "battle_fixture.h"
#include "world/opponent/mission_language.h"

using namespace qor;

namespace {

const std::string ZABAK = "UnitFactoryLightLevel1";

// In these tests, the computer plays the right side.
class OpponentTest : public testing::Test {
protected:
    // Runs the actions of a wave, which may change the wave.
    void runActions(Wave& wave) {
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

TEST_F(OpponentTest, SearchAddsTheNearestEnemyTowersToALane) {
    // The towers are 4, 13, 13, 23 and 7 cells from the start of the lane (28,1), rounded down.
    for (const GridPoint cell : {GridPoint{24, 3}, GridPoint{15, 3}, GridPoint{15, 1}})
        battle.tower(*battle.left, "Tower", cell);
    battle.tower(*battle.left, "TowerFactoryParez", {5, 3});
    battle.tower(*battle.left, "Tower", {26, 8})._getGridTile()->walkable = false;

    const struct {
        const char *lane, *actions, *expectedCells;
    } cases[] = {
        {"28,1 20,1 10,1", "search 3 way1",
         // Of two towers at the same distance, the later one comes first.
         "28,1 24,3 20,1 15,1 15,3 10,1 0,5"},
        {"28,1 20,1 10,1", "search 9 all", "28,1 24,3 20,1 15,1 15,3 10,1 5,3 0,5"},
        {"28,1 20,1 10,1", "search 2 way1 anyTile", "28,1 24,3 26,8 20,1 10,1 0,5"},
        {"28,1 20,1 10,1", "search 2 way1 by type distance", "28,1 24,3 20,1 10,1 5,3 0,5"},
        {"28,1 20,1 10,1", "search 0 way1", "28,1 20,1 10,1 0,5"},
        {"28,1", "search 3 way1", "28,1 24,3 15,1 15,3 0,5"},
    };
    for (const auto& [lane, actions, expectedCells] : cases) {
        Wave changed = wave(lane, "", actions);
        changed.lanes[0].points.push_back({{0, 5}, {}, true, true, {}});
        runActions(changed);
        const std::vector<LanePoint>& points = changed.lanes[0].points;
        std::string cells;
        for (const LanePoint& point : points)
            cells += (cells.empty() ? "" : " ") + std::to_string(point.cell._x) + "," +
                     std::to_string(point.cell._y);
        EXPECT_EQ(cells, expectedCells) << actions;
        EXPECT_TRUE(points.back().finishPlace);
    }
}

// Each `random` action draws one random number. The second action also moves the units that the first one has
// moved.
TEST_F(OpponentTest, RandomLanesOnlyApplyToUnitsThatHaventBeenSent) {
    Wave changed = wave("1,1; 2,2; 3,3", "Zabak 2 (1, 12) 0 2", "random way1: way2; random way2: way3");
    changed.sent = 1;
    Random expected = battle.world->_getRandom();
    runActions(changed);
    std::vector<int> lanes;
    for (const WaveItem& item : changed.items) lanes.push_back(item.lane);
    EXPECT_EQ(lanes, (std::vector{0, 2, 2, 2}));
    for (int i = 0; i < 2; ++i) expected.real();
    EXPECT_EQ(battle.world->_getRandom().state(), expected.state());
}

// A unit with 25 hit points and strength 95 is protected by 73 %. So 10 points of damage are reduced by 7.
TEST_F(OpponentTest, StrengthChangesTheDamageThatNewUnitsTake) {
    AttackFactoryAbstract& attack =
        battle.tower(*battle.left, "Tower", {5, 5})._getFireModules()[0]->_getAttackFactory();
    const auto damageTaken = [&](Entity& unit) {
        unit._getHurtModule()._hurt({10, &attack});
        return 25 - unit._getHurtModule()._getHealthClass()._getActualHitPoints();
    };
    Entity& old = battle.unit(*battle.right, ZABAK, {25, 5});
    for (const auto& [strength, damage] : {std::pair{95, 3}, {30, 9}, {20, 13}}) {
        Wave strong = wave("1,1", "", "Zabak " + std::to_string(strength));
        runActions(strong);
        EXPECT_EQ(damageTaken(battle.unit(*battle.right, ZABAK, {25, 5})), damage) << strength;
    }
    EXPECT_EQ(damageTaken(old), 10);
    EXPECT_EQ(damageTaken(battle.unit(*battle.left, ZABAK, {5, 5})), 10);
}
