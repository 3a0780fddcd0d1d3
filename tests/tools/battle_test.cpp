/*
 * Plays whole battles without a picture and checks how they end: levels of the first campaign with
 * and without recorded orders, scripted duels on multiplayer maps, and single orders given as
 * text. fight() is the common driver; it alternates one tick with the orders filed under that
 * tick. GameConfig is static state that outlives a battle, so fixtures and some tests reset it.
 * The paths of the recorded orders are relative to the directory that contains tests/.
 */
#include <gtest/gtest.h>

#include "campaign/levels.h"
#include "campaign/maps.h"
#include "tools/battle/headless_battle.h"
#include "tools/battle/orders.h"
#include "tools/battle/tower_comparison.h"
#include "world/map/map_logic.h"

namespace qor {
namespace {

IBattleView noPicture;

// name() gives, for example, "camp1lev5_easy". It is the file name of the recorded orders and also
// the suffix of the test name, where GoogleTest accepts only letters, digits and underscores.
struct Level {
    std::string id, difficulty;
    std::string name() const { return id + "_" + difficulty; }
    friend std::ostream& operator<<(std::ostream& out, const Level& level) { return out << level.name(); }
};

// Returns all levels apart from the tutorial.
std::vector<Level> levels() {
    std::vector<Level> all;
    for (const auto& level : campaigns().front().levels)
        if (!level->showTutorial)
            for (const auto& difficulty : level->difficulties) all.push_back({level->id, difficulty->id});
    return all;
}

// The tick runs first, so an order filed under 60 is given once ticks() has reached 60. The reason
// that order() returns for a refusal is dropped here. A battle still going at `until` stays
// RUNNING, which fails a check for WON as well as one for LOST.
void fight(HeadlessBattle& battle, const std::multimap<int, std::string>& orders, int until = 60000) {
    while (battle.result() == HeadlessBattle::RUNNING && battle.ticks() < until) {
        battle.tick();
        for (auto [order, end] = orders.equal_range(battle.ticks()); order != end; ++order)
            battle.order(order->second);
    }
}

class BattleTest : public testing::TestWithParam<Level> {
protected:
    // GoogleTest destroys the fixture even when an assertion has left the test early, so later
    // tests don't inherit these settings.
    ~BattleTest() override { GameConfig::reset(); }
};

TEST_P(BattleTest, LevelIsLostWithoutOrders) {
    HeadlessBattle battle(GetParam().id, GetParam().difficulty, 30, noPicture);
    fight(battle, {});
    EXPECT_EQ(battle.result(), HeadlessBattle::LOST);
}

// These recorded battles must stay won. After a change of the balance, record new ones with
// tools/battle/record_wins.sh.
TEST_P(BattleTest, RecordedOrdersOfAWinStillWin) {
    HeadlessBattle battle(GetParam().id, GetParam().difficulty, 30, noPicture);
    fight(battle, readOrders("tests/tools/wins/" + GetParam().name() + ".txt"));
    EXPECT_EQ(battle.result(), HeadlessBattle::WON);
}

TEST_P(BattleTest, LevelIsLostWithoutOrdersAfterThreeMinutes) {
    std::multimap<int, std::string> orders = readOrders("tests/tools/wins/" + GetParam().name() + ".txt");
    // Three minutes are 180 seconds times the ticks per second. lower_bound finds the first order
    // at or after that tick, so one exactly on the limit is removed too.
    orders.erase(orders.lower_bound(3 * 60 * GameConfig::REFERENCE_GAME_SPEED), orders.end());
    HeadlessBattle battle(GetParam().id, GetParam().difficulty, 30, noPicture);
    fight(battle, orders);
    EXPECT_EQ(battle.result(), HeadlessBattle::LOST);
}

INSTANTIATE_TEST_SUITE_P(AllLevels, BattleTest, testing::ValuesIn(levels()),
                         [](const auto& level) { return level.param.name(); });

// Lasers barely damage a Fractor. They must not keep shooting at it while seven Buggies drive past.
TEST(LaserTest, LasersStopBuggiesThatAccompanyAFractor) {
    HeadlessBattle battle("camp1lev2", "normal", 30, noPicture);
    fight(battle,
          {{60, "build TowerFactoryNoMetalLevel1Continual 11 10"},
           {200, "build TowerFactoryNoMetalLevel1Continual 11 4"},
           {700, "build TowerFactoryNoMetalLevel1Continual 15 12"},
           {1800, "build TowerFactoryMetalLevel1 15 3"}},
          4700);
    EXPECT_EQ(battle.human()._getResources()._lifes(), 14);
    GameConfig::reset();
}

// Both upgrading a tower and building a second one must be worth the price.
TEST(TowerComparisonTest, UpgradedTowersDoAsMuchForTheirPriceAsNewOnes) {
    const std::pair<const char*, const char*> cases[] = {
        {"TowerFactoryNoMetalLevel1Continual", "Zabak 8"},
        {"TowerFactoryMetalLevel1", "Fractor 4"},
        {"TowerFactoryMetalLevel1Air", "Kamikadze 8"},
    };
    for (const auto& [tower, units] : cases)
        for (const int mode : {0, 1}) {
            const MeasuredTower first = measureTower(tower, 1, mode, units),
                                last = measureTower(tower, 4, mode, units);
            // Damage per price of the last level relative to the first. With 1500 damage for 500
            // against 400 for 100, this is 3 / 4 = 0.75, which just fails, because both bounds are
            // exclusive.
            const double ratio = last.damage / last.price / (first.damage / first.price);
            EXPECT_TRUE(ratio > 0.75 && ratio < 1.25) << tower << " mode " << mode << ": " << ratio;
        }
}

class DuelTest : public testing::TestWithParam<int> {
protected:
    ~DuelTest() override { GameConfig::reset(); }
};

// The script tools/battle/duel_table.sh runs many battles between scripted players.
TEST_P(DuelTest, MultiplayerMapsAreSymmetricAndBattlesEndWithinHalfAnHour) {
    HeadlessBattle battle(std::to_string(GetParam()), HeadlessBattle::DUEL, 30, noPicture);
    const MapDefinition& map = battle.world()._getMapLogic()._getMapDefinition();
    for (int x = 0; x < map.gridWidth; ++x)
        for (int y = 0; y < map.gridHeight; ++y) {
            // The mirror image lies in the same row: with a width of 20, x = 3 is compared with
            // 16. Each pair is visited from both sides, so one comparison of build[0] with
            // build[1] per visit covers both directions.
            const GridTileDefinition &tile = *map.tiles[x][y], &other = *map.tiles[map.gridWidth - 1 - x][y];
            ASSERT_TRUE(tile.walkable == other.walkable && tile.buildBit == other.buildBit &&
                        tile.build[0] == other.build[1] &&
                        tile.buildBonuses.size() == other.buildBonuses.size())
                << "cell " << x << " " << y;
        }

    const auto players = battle.createScriptedPlayers("steady", 0);
    // 30 minutes * 60 seconds * 30 ticks = 54000. The players think after the tick, on the state
    // it has produced.
    while (battle.result() == HeadlessBattle::RUNNING && battle.ticks() < 54000) {
        battle.tick();
        for (const auto& player : players) player->think();
    }
    EXPECT_NE(battle.result(), HeadlessBattle::RUNNING);
}

std::vector<int> multiplayerMapIds() {
    std::vector<int> ids;
    for (const auto& map : multiplayerMaps())
        if (map->_id != RandomMap::ID) ids.push_back(map->_id);
    return ids;
}
// Without a name function, tests are numbered by their position in the list, so the number in a
// test's name is not the map id.
INSTANTIATE_TEST_SUITE_P(All, DuelTest, testing::ValuesIn(multiplayerMapIds()));

// All compilers and optimization levels must give these hashes. They change only with the rules and the
// balance of the game.
TEST(BattleHashTest, EveryBuildComputesTheSameBattle) {
    const struct {
        Level level;
        int framesPerSecond;
        uint64_t hash;
    } cases[] = {
        {{"camp1lev1", "easy"}, 30, 0x0f5ef2c8864e5ad3},
        {{"camp1lev4", "normal"}, 30, 0xea20ccde91dddf38},
        {{"camp1lev5", "normal"}, 30, 0x3e6bfa4e564112e1},
        {{"camp1lev5", "easy"}, 24, 0x532589bdb6ce07a2},
    };
    for (const auto& [level, framesPerSecond, hash] : cases) {
        HeadlessBattle battle(level.id, level.difficulty, framesPerSecond, noPicture);
        fight(battle, readOrders("tests/tools/wins/" + level.name() + ".txt"));
        // Taken once after the battle, the hash shows that two builds differ, but not at which
        // tick they parted.
        EXPECT_EQ(battle.world().hash(), hash) << level.name() << " at " << framesPerSecond;
    }
    GameConfig::reset();
}

TEST(OrdersTest, OrdersAreAcceptedOrRefusedWithAReason) {
    HeadlessBattle battle("camp1lev5", "easy", 30, noPicture);
    for (int i = 0; i < 5; ++i) battle.tick();
    // These run in sequence without a tick between them. That is why "sell 12 7" finds no tower
    // although building there was accepted, and why the ordered Tank can't be sent yet. An empty
    // reason means that the order was accepted.
    const std::pair<const char*, const char*> cases[] = {
        {"build TowerFactoryMetalLevel1 12 7", ""},
        {"build TowerFactoryMetalLevel1 60 7", "it can't be built there"},
        {"build TowerFactoryParezSlow 13 7", "TowerFactoryParezSlow is locked"},
        {"build Castle 13 7", "there is no 'Castle'"},
        {"build TowerFactoryMetalLevel1 13", "a number is missing"},
        {"produce Tank", ""},
        {"produce Tank 3", "'3' is one word too many"},
        {"produce UnitFactoryHeavyLevel1", "UnitFactoryHeavyLevel1 is locked"},
        {"sell 12 7", "the player has no tower there"},
        {"buy nometal 1", "this upgrade is locked"},
        {"buy nometal 2", "this upgrade isn't for sale"},
        {"send 0 Tank 1", "there are no such units in the base"},
        {"send 9 Tank 1", "there is no such portal"},
        {"dance", "there is no order 'dance'"},
    };
    for (const auto& [order, reason] : cases) EXPECT_EQ(battle.order(order), reason) << order;
    const auto wait = [&](int ticks) {
        while (ticks-- > 0) battle.tick();
        return battle.human()._getContainer("Tank")->_count();
    };
    // The Tank needs more than 50 ticks, but at most 200 more once resumed. The 400 paused ticks
    // exceed these 250, so without the pause the count would already be 1.
    wait(50);
    EXPECT_EQ(battle.order("pause 1"), "");
    EXPECT_EQ(wait(400), 0);
    EXPECT_EQ(battle.order("resume 1"), "");
    EXPECT_EQ(wait(200), 1);
    EXPECT_EQ(battle.human()._getOwner()._getTowers().size(), 1u);
}

}  // namespace
}  // namespace qor
