#include <gmock/gmock.h>

#include "battle_fixture.h"

using namespace qor;
using testing::ElementsAre;

namespace {

// A type of unit with 100 hit points. Three units of the type attack two towers.
struct Kind {
    const char* name;
    bool flies;
    int gunDamage;  // 0 for kamikaze units, which never reach a tower here
    int gold;       // reward for destroying the unit
    int experience;
};

constexpr Kind KINDS[] = {
    {"Zabak", false, 0, 4, 5},     {"Buggy", false, 3, 8, 10},    {"Tank", false, 8, 20, 25},
    {"Fractor", false, 0, 50, 80}, {"Kamikadze", true, 0, 8, 15}, {"Raptor", true, 5, 25, 30},
};

std::shared_ptr<UnitFactorySettings> typeOf(const Kind& kind) {
    auto type = unitType(kind.name, 100, 240);
    type->economic->destroyReward = kind.gold;
    type->economic->destroyRewardXP = kind.experience;
    type->move->flies = kind.flies;
    type->move->kamikaze = kind.gunDamage == 0;
    if (kind.flies) type->hurt->immunities = {"air"};
    if (kind.gunDamage > 0)
        type->fire = {weapon<AttackFactoryBasic>(kind.gunDamage, 50, 200)};
    else
        type->fire = {weapon<AttackFactoryKamikaze>(1000, 1, 1, -1)};
    return type;
}

// The laser does 30 points of damage every 30 ticks. The launcher fires a rocket of 50 points every 40 ticks,
// which flies for 10 ticks.
std::shared_ptr<TowerFactorySettings> laser() {
    auto type = towerType("Laser", 500);
    type->fire = {weapon<AttackFactoryBasic>(30, 30, 200)};
    type->fire[0]->parts.attackFactory->_getAttackTypes() = {"ground", "air"};
    return type;
}
std::shared_ptr<TowerFactorySettings> launcher() {
    auto type = towerType("Launcher", 500);
    type->fire = {weapon<FlyShotFactoryBasic>(50, 40, 200)};
    type->fire[0]->parts.attackFactory->_getAttackTypes() = {"ground", "air"};
    type->fire[0]->parts.attackFactory->setShotDuration(10);
    return type;
}

}  // namespace

// Both towers fire at the first unit until it is destroyed, then at the next. The table shows the
// hits and the units' remaining hit points:
//
//     tick          31  50  61   90  91 121  130  151 170 181
//     laser        -30     -20      -30 -20       -30     -20
//     launcher         -50      -50        (miss)     -50
//     1st unit      70  20   0
//     2nd unit                   50  20   0
//     3rd unit                                     70  20   0
//
// The units fire at the laser at ticks 50, 100 and 150: the first unit once, the second twice and the third
// three times. At 24 ticks a second the result is the same, and the units are destroyed at 49, 97 and 145.
TEST(Columns, ThreeUnitsInARowAreDestroyedByTwoTowers) {
    for (const Kind& kind : KINDS)
        for (const auto& [framesPerSecond, ends] :
             {std::pair(30, std::vector{61, 121, 181}), std::pair(24, std::vector{49, 97, 145})}) {
            SCOPED_TRACE(std::string(kind.name) + " at " + std::to_string(framesPerSecond));
            SmallBattle battle({laser(), launcher(), typeOf(kind)}, framesPerSecond);
            Entity& first = battle.tower(*battle.left, "Laser", {12, 3});
            Entity& second = battle.tower(*battle.left, "Launcher", {14, 7});
            for (const int column : {14, 15, 16})
                battle.unit(*battle.right, kind.name, {column, 5}, {battle.finishOf(*battle.right)});

            const auto& units = battle.right->_getOwner()._getUnits();
            std::vector<int> deaths;
            for (int tick = 1; tick <= 200; ++tick) {
                const size_t before = units.size();
                battle.tick();
                if (units.size() < before) deaths.push_back(tick);
            }
            EXPECT_EQ(deaths, ends);

            const ResourcesContainer &winner = battle.left->_getResources(),
                                     &loser = battle.right->_getResources();
            EXPECT_EQ(winner._gold(), SmallBattle::GOLD + 3 * kind.gold);
            EXPECT_EQ(winner._experiences(), 300 + 3 * kind.experience);
            EXPECT_EQ(first._getEconomicModule()._getExperiences(), 3 * (30 + 20));
            EXPECT_EQ(second._getEconomicModule()._getExperiences(), 3 * 50);
            EXPECT_EQ(first._getHurtModule()._getHealthClass()._getActualHitPoints(),
                      500 - 6 * kind.gunDamage);
            EXPECT_EQ(second._getHurtModule()._getHealthClass()._getActualHitPoints(), 500);
            EXPECT_EQ(loser._gold(), SmallBattle::GOLD);
            EXPECT_EQ(loser._experiences(), 6 * kind.gunDamage);
            EXPECT_EQ(battle.left->_getOwner()._getCounter().destroyed, (Amounts{{kind.name, 3}}));
            EXPECT_EQ(battle.right->_getOwner()._getCounter().lost, (Amounts{{kind.name, 3}}));
        }
}
