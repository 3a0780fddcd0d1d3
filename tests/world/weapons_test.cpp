#include <gmock/gmock.h>

#include "battle_fixture.h"
#include "world/entities/fire.h"

using namespace qor;
using testing::ElementsAre;

namespace {

int hitPoints(const Entity& entity) {
    return entity._getHurtModule()._getHealthClass()._getActualHitPoints();
}

// The ticks, counted from now, at which an entity loses hit points.
std::vector<int> hitTicks(SmallBattle& battle, const Entity& target, int until) {
    std::vector<int> ticks;
    for (int tick = 1; tick <= until; ++tick) {
        const int before = hitPoints(target);
        battle.tick();
        if (hitPoints(target) < before) ticks.push_back(tick);
    }
    return ticks;
}

template <class Attack>
std::vector<int> hitTicksOf(int framesPerSecond) {
    auto gun = towerType("Gun", 100);
    gun->fire = {weapon<Attack>(10, 30, 100)};
    gun->fire[0]->parts.attackFactory->setShotDuration(10);
    SmallBattle battle({gun, unitType("Target", 1000, 0)}, framesPerSecond);
    battle.tower(*battle.left, "Gun", {5, 5});
    return hitTicks(battle, battle.unit(*battle.right, "Target", {7, 5}), 75);
}

}  // namespace

// All weapons here fire every 30 ticks. A pulse hits in the next tick, a rocket after 10 ticks, and a beam in
// the next tick and then every 10 ticks. At 24 ticks a second these intervals are 24 and 8 ticks.
TEST(Weapons, HitsComeAtTheRightTicksAtBothFrameRates) {
    EXPECT_THAT(hitTicksOf<AttackFactoryBasic>(30), ElementsAre(31, 61));
    EXPECT_THAT(hitTicksOf<AttackFactoryBasic>(24), ElementsAre(25, 49, 73));
    EXPECT_THAT(hitTicksOf<FlyShotFactoryBasic>(30), ElementsAre(40, 70));
    EXPECT_THAT(hitTicksOf<FlyShotFactoryBasic>(24), ElementsAre(32, 56));
    EXPECT_THAT(hitTicksOf<FreeShotFactoryContinual>(30), ElementsAre(31, 41, 51, 61, 71));
    EXPECT_THAT(hitTicksOf<FreeShotFactoryContinual>(24), ElementsAre(25, 33, 41, 49, 57, 65, 73));
}

// The weapon is waiting for a target when it is switched off and on.
TEST(Weapons, SwitchingAWeaponOffAndOnKeepsItsFireRate) {
    auto gun = towerType("Gun", 100);
    gun->fire = {weapon<AttackFactoryBasic>(10, 30, 100)};
    SmallBattle battle({gun, unitType("Target", 1000, 0)});
    FireMBasic& fire = *battle.tower(*battle.left, "Gun", {5, 5})._getFireModules()[0];
    battle.tick(40);  // the weapon has been waiting for a target since tick 30
    fire._dismiss();
    fire._init();
    battle.tick(10);
    // The weapon sees the target in the next tick, turns to it and fires.
    EXPECT_THAT(hitTicks(battle, battle.unit(*battle.right, "Target", {7, 5}), 75), ElementsAre(2, 32, 62));
}

// The cannon must turn by 90 degrees. At 10 degrees per tick this takes 9 ticks. At 24 ticks a second it
// turns 12 degrees per tick and needs 8 ticks.
TEST(Weapons, AWeaponFiresWhenItsCannonHasTurned) {
    for (const auto& [framesPerSecond, firstHit] : {std::pair(30, 10), std::pair(24, 9)}) {
        auto gun = towerType("Gun", 100);
        gun->fire = {weapon<AttackFactoryBasic>(10, 1, 100)};
        gun->fire[0]->parts.rotationSpeed = 10;
        SmallBattle battle({gun, unitType("Target", 1000, 0)}, framesPerSecond);
        Entity& target = battle.unit(*battle.right, "Target", {7, 5});
        battle.tower(*battle.left, "Gun", {5, 5});
        EXPECT_THAT(hitTicks(battle, target, firstHit), ElementsAre(firstHit));
    }
}

// Units that the weapon can't aim at don't count. Of equally weak units, it chooses the first.
TEST(Weapons, AWeaponAimsAtTheWeakestUnitInRange) {
    auto gun = towerType("Gun", 100);
    gun->fire = {weapon<AttackFactoryBasic>(1, 100, 100)};
    FireParts& parts = gun->fire[0]->parts;
    parts.range = std::make_shared<RangeBasic>(50, 100);
    parts.aiming->steps = {std::make_shared<AimSelectionPair>(AimSelectionPair::HEALTH, true)};
    parts.attackFactory->_getAttackTypes() = {"ground"};
    auto flyer = unitType("Flyer", 5, 0);
    flyer->hurt->immunities = {"air"};
    SmallBattle battle(
        {gun, unitType("Strong", 60, 0), unitType("Weak", 25, 0), unitType("Faint", 5, 0), flyer});
    Player& enemy = *battle.right;
    battle.unit(enemy, "Flyer", {7, 5});
    battle.unit(enemy, "Faint", {6, 5});  // 35 pixels away: too near for the weapon
    battle.unit(enemy, "Faint", {8, 5});  // 105 pixels away: too far for the weapon
    battle.unit(enemy, "Strong", {5, 3});
    Entity& weak = battle.unit(enemy, "Weak", {7, 5});
    battle.unit(enemy, "Weak", {5, 7});
    const FireMBasic& fire = *battle.tower(*battle.left, "Gun", {5, 5})._getFireModules()[0];
    battle.tick();
    EXPECT_EQ(fire._getTargetedUnit(), &weak);
    weak._getHurtModule()._destroyUnit();
    battle.tick();
    ASSERT_TRUE(fire._getTargetedUnit());
    EXPECT_EQ(fire._getTargetedUnit()->_getLogicalPosition(), (Point{193, 263}));
}

// The random damage of a beam is chosen once, when the beam begins.
TEST(Weapons, ABeamHitsItsOldTargetOnceMoreWhenTheTargetChanges) {
    auto gun = towerType("Gun", 100);
    gun->fire = {weapon<FreeShotFactoryContinual>(0, 5, 100)};
    gun->fire[0]->parts.attackFactory->_setMaxDamage(50);
    gun->fire[0]->parts.attackFactory->_setMinDamage(10);
    gun->fire[0]->parts.attackFactory->setShotDuration(20);
    gun->fire[0]->parts.aiming->steps = {std::make_shared<AimSelectionPair>(AimSelectionPair::HEALTH, true)};
    SmallBattle battle({gun, unitType("Target", 1000, 0), unitType("Weaker", 500, 0)});
    battle.tower(*battle.left, "Gun", {5, 5});
    Entity& first = battle.unit(*battle.right, "Target", {7, 5});
    battle.tick(26);  // the beam has hit at ticks 6 and 26
    const int damage = (1000 - hitPoints(first)) / 2;
    EXPECT_GE(damage, 10);
    EXPECT_EQ(hitPoints(first), 1000 - 2 * damage);
    Entity& second = battle.unit(*battle.right, "Weaker", {5, 7});
    battle.tick(5);  // the next beam begins at tick 30 and hits the weaker unit
    EXPECT_LT(hitPoints(second), 500);
    battle.tick(40);
    EXPECT_EQ(hitPoints(first), 1000 - 3 * damage);
}

// The explosion has a radius of 50 pixels, around the place where the target was when the rocket was fired.
// 49 pixels away, the damage is 3: slightly more than 2 because of rounding errors, then rounded up.
TEST(Weapons, ExplosionDamageDecreasesWithTheDistance) {
    auto gun = towerType("Gun", 100);
    auto splash = weapon<FlyShotFactorySplash>(100, 30, 200);
    std::static_pointer_cast<FlyShotFactorySplash>(splash->parts.attackFactory)->splashRange = 50;
    splash->parts.attackFactory->setShotDuration(10);
    gun->fire = {splash};
    SmallBattle battle({gun, unitType("Target", 1000, 0)});
    battle.tower(*battle.left, "Gun", {5, 5});
    std::vector<Entity*> targets;
    for (const int distance : {0, 25, 49, 50}) {
        targets.push_back(&battle.unit(*battle.right, "Target", {8, 5}));
        targets.back()->_getBody().position.x += distance;
    }
    Entity& runaway = battle.unit(*battle.right, "Target", {8, 5});
    battle.tick(35);
    runaway._getBody().position.y -= 60;
    battle.tick(10);
    std::vector<int> taken;
    for (const Entity* target : targets) taken.push_back(1000 - hitPoints(*target));
    EXPECT_THAT(taken, ElementsAre(100, 50, 3, 0));
    EXPECT_EQ(hitPoints(runaway), 1000);
}

// The speed of 700 falls by 489, because 700 * 0.7 is slightly less than 490 in binary and is truncated.
TEST(Weapons, ASlowingBeamRestoresTheExactSpeed) {
    auto gun = towerType("Gun", 100);
    gun->fire = {weapon<FreeShotFactoryContinualSlow>(1, 5, 100)};
    gun->fire[0]->parts.attackFactory->setShotDuration(10);
    std::static_pointer_cast<FreeShotFactoryContinualSlow>(gun->fire[0]->parts.attackFactory)->slowAmount =
        70;
    SmallBattle battle({gun, unitType("Runner", 1000, 700)});
    Entity& tower = battle.tower(*battle.left, "Gun", {5, 5});
    const SpeedClass& speed =
        battle.unit(*battle.right, "Runner", {7, 5}, {{0, 5}})._getMoveModule()->_getSpeedClass();
    battle.tick(40);
    EXPECT_EQ(speed._getPseudoCurrentSpeed(), 211);
    tower._getHurtModule()._destroyUnit();
    battle.tick(10);
    EXPECT_EQ(speed._getPseudoCurrentSpeed(), 700);
}

// The weapon keeps its target when a weaker one appears, but not when the target leaves the range.
TEST(Weapons, FinishTargetFirstKeepsTheTargetWhileItIsInRange) {
    for (const bool finishes : {false, true}) {
        auto gun = towerType("Gun", 100);
        gun->fire = {weapon<AttackFactoryBasic>(1, 100, 100)};
        FireParts& parts = gun->fire[0]->parts;
        parts.finishTargetFirst = finishes;
        parts.aiming->steps = {std::make_shared<AimSelectionPair>(AimSelectionPair::HEALTH, true)};
        SmallBattle battle({gun, unitType("Strong", 60, 0), unitType("Weak", 25, 0)});
        const FireMBasic& fire = *battle.tower(*battle.left, "Gun", {5, 5})._getFireModules()[0];
        Entity& strong = battle.unit(*battle.right, "Strong", {7, 5});
        battle.tick();
        Entity& weak = battle.unit(*battle.right, "Weak", {6, 5});
        battle.tick();
        EXPECT_EQ(fire._getTargetedUnit(), finishes ? &strong : &weak);
        strong._getBody().position.x += 100;
        battle.tick();
        EXPECT_EQ(fire._getTargetedUnit(), &weak);
    }
}

// A tower without a target turns its cannon after 200 ticks, and then again after a random time plus 11
// ticks.
TEST(Weapons, IdleTurnsDrawThreeRandomNumbers) {
    auto gun = towerType("Gun", 100);
    gun->fire = {weapon<AttackFactoryBasic>(1, 30, 100)};
    SmallBattle battle({gun});
    battle.tower(*battle.left, "Gun", {5, 5});
    Random randomState = battle.world->_getRandom();
    int wait = 200 - 10;
    for (int sweep = 0; sweep < 5; ++sweep) {
        battle.tick(wait + 10);
        EXPECT_EQ(battle.world->_getRandom().state(), randomState.state());
        wait = randomState.between(200, 400);
        randomState.between(30, 90);
        randomState.next();
        battle.tick();
        EXPECT_EQ(battle.world->_getRandom().state(), randomState.state());
    }
}
