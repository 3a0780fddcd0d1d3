#include <gtest/gtest.h>

#include "battle_fixture.h"

using namespace qor;

// A speed of 2400 is 1 pixel per tick, or 1.25 at 24 ticks a second. The distance is 27 cells of 35 pixels.
TEST(Movement, UnitsReachTheFinishInTimeAndTakeALife) {
    for (const auto& [framesPerSecond, ticks] : {std::pair(30, 945), std::pair(24, 756)})
        for (const bool flies : {false, true}) {
            EmptyBattleConfig config;
            auto runner = unitType("Runner", 10, 2400);
            runner->move->flies = flies;
            config.settings = {runner};
            config.economy->finishReward = 50;
            config.economy->finishRewardXP = 100;
            SmallBattle battle(config, framesPerSecond);
            Entity& unit = battle.unit(*battle.left, "Runner", {2, 5}, {{29, 5}});
            battle.tick(ticks);
            EXPECT_EQ(unit._getLogicalPosition(), (Point{1033, 193}));
            EXPECT_EQ(battle.right->_getResources()._lifes(), SmallBattle::LIVES);
            battle.tick();
            EXPECT_FALSE(unit._getCanBeUsed());
            EXPECT_EQ(battle.right->_getResources()._lifes(), SmallBattle::LIVES - 1);
            EXPECT_EQ(battle.left->_getResources()._gold(), SmallBattle::GOLD + 50);
            EXPECT_EQ(battle.left->_getResources()._experiences(), 100);
        }
}

// The tower is built on the path of the units after they have started.
TEST(Movement, GroundUnitsAvoidANewTowerAndFlyingUnitsPassOverIt) {
    auto flyer = unitType("Flyer", 10, 2400);
    flyer->move->flies = true;
    SmallBattle battle({towerType("Tower", 100), unitType("Walker", 10, 2400), flyer});
    Entity& walker = battle.unit(*battle.left, "Walker", {2, 5}, {{3, 5}, {29, 5}});
    Entity& air = battle.unit(*battle.left, "Flyer", {2, 5}, {{3, 5}, {29, 5}});
    battle.tick(100);
    battle.tower(*battle.right, "Tower", {12, 5});
    bool over = false;
    while (walker._getCanBeUsed()) {
        battle.tick();
        ASSERT_LT(battle.world->_getCurrentTick(), 1100);
        ASSERT_NE(walker._getMoveModule()->ownCell(), (GridPoint{12, 5}));
        over |= air._getMoveModule()->ownCell() == GridPoint{12, 5};
    }
    EXPECT_TRUE(over);
    EXPECT_EQ(battle.right->_getResources()._lifes(), SmallBattle::LIVES - 2);
}

// The unit comes from the right and explodes 22 pixels from the tower. The damage is 10, plus up to 40 that
// decrease to 0 at a distance of 100 pixels: 42 for this tower, and 14 for the tower behind, which is 70
// pixels farther away. Units take no damage.
TEST(Movement, KamikazeUnitsExplodeAtTowers) {
    auto bomb = unitType("Bomb", 10, 2400);
    auto charge = weapon<AttackFactoryKamikaze>(10, 1, 1, -1);
    charge->parts.attackFactory->_setMaxDamage(50);
    std::static_pointer_cast<AttackFactoryKamikaze>(charge->parts.attackFactory)->splashRange = 100;
    bomb->fire = {charge};
    bomb->move->kamikaze = true;
    SmallBattle battle({towerType("Tower", 100), bomb, unitType("Bystander", 100, 0)});
    const auto hitPoints = [](const Entity& entity) {
        return entity._getHurtModule()._getHealthClass()._getActualHitPoints();
    };
    Entity& goal = battle.tower(*battle.left, "Tower", {8, 5});
    Entity& behind = battle.tower(*battle.left, "Tower", {6, 5});
    Entity& bystander = battle.unit(*battle.left, "Bystander", {9, 5});
    Entity& unit = battle.unit(*battle.right, "Bomb", {12, 5}, {{9, 5}, {8, 5}, {0, 5}});
    battle.tick(200);
    EXPECT_FALSE(unit._getCanBeUsed());
    EXPECT_EQ(hitPoints(goal), 100 - 42);
    EXPECT_EQ(hitPoints(behind), 100 - 14);
    EXPECT_EQ(hitPoints(bystander), 100);
    EXPECT_EQ(battle.right->_getResources()._experiences(), 42 + 14);
    EXPECT_EQ(battle.left->_getResources()._lifes(), SmallBattle::LIVES);
}

// The unit moves 2 pixels per tick with a bonus of 100 percent, 0.5 while it is slowed, and 1 afterwards.
TEST(Movement, SlowingRemovesOtherPercentBonusesForGood) {
    auto gun = towerType("Gun", 100);
    gun->fire = {weapon<AttackFactoryBasic>(0, 30, 100)};
    SmallBattle battle({gun, unitType("Runner", 100, 2400)});
    AttackFactoryAbstract& attack =
        battle.tower(*battle.left, "Gun", {0, 0})._getFireModules()[0]->_getAttackFactory();
    auto slow = std::make_shared<SpecEfSlowPerc>();
    slow->power = 50;
    slow->duration = 20;
    attack._addSpecialEffect(slow);
    Entity& unit = battle.unit(*battle.right, "Runner", {28, 5}, {{0, 5}});
    unit._getMoveModule()->_getSpeedClass()._getBonusManager()._addBonus(std::make_shared<Bonus>(100, true));
    unit._getMoveModule()->_collised();
    const auto pixelsIn = [&](int ticks) {
        const double before = unit._getLogicalPosition().x;
        battle.tick(ticks);
        return before - unit._getLogicalPosition().x;
    };
    EXPECT_EQ(pixelsIn(10), 20);
    unit._getHurtModule()._hurt({0, &attack});
    EXPECT_EQ(pixelsIn(10), 5);
    unit._getHurtModule()._hurt({0, &attack});  // the end of the first effect doesn't end the second
    EXPECT_EQ(pixelsIn(20), 10);
    battle.tick();  // the slowing effect ends after the unit has moved
    EXPECT_EQ(pixelsIn(10), 10);
}

// Units turn by at most 18 degrees per tick. A turn by 180 degrees goes counterclockwise.
TEST(Movement, UnitsTurnGraduallyInTheShorterDirection) {
    for (const auto& [goal, headings] :
         {std::pair(GridPoint{20, 5}, std::array{18, 36, 54, 72, 90, 90}),
          std::pair(GridPoint{0, 5}, std::array{342, 324, 306, 288, 270, 270}),
          std::pair(GridPoint{10, 9}, std::array{342, 324, 306, 288, 270, 252})}) {
        SmallBattle battle({unitType("Walker", 10, 2400)});
        const Entity& unit = battle.unit(*battle.left, "Walker", {10, 5}, {goal});
        for (const int heading : headings) {
            EXPECT_EQ(unit._getMoveModule()->_getGEntityRotation(), heading);
            battle.tick();
        }
    }
}
