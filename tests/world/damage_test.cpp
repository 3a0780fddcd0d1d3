/*
 * Checks the arithmetic of bonuses and of single hits, including the rewards that follow from
 * them. The damage tests place a tower and a unit in a small battle and call `_hurt` directly with
 * a chosen amount. No tick runs, so the weapon never fires by itself and only serves as the source
 * of the hit. Its attack types and special effects still influence the result, and its tower and
 * player receive the experience.
 */
#include <gtest/gtest.h>

#include "battle_fixture.h"

using namespace qor;

namespace {

// The second argument of a Bonus tells whether the amount is a percentage or a number of points.
std::shared_ptr<Bonus> percent(int amount) { return std::make_shared<Bonus>(amount, true); }
std::shared_ptr<Bonus> points(int amount) { return std::make_shared<Bonus>(amount, false); }

// Receives the value of a `BonusManager`.
struct Value : BonusUser {
    void _setCurrentValue(int value) override { current = value; }
    int current = 0;
};

struct Coefficient {
    const char* attack;
    int percent;
    int points;
};

// Positive amounts lower the damage. With 50 percent and 1 point, a hit of 7 is cut to 3 and then
// to 2, while -50 percent raises 100 to 150. The order of the list is kept, because it decides
// which match counts.
void protect(HealthClass& health, const std::vector<Coefficient>& against) {
    for (const Coefficient& one : against) {
        const auto pair = std::make_shared<AttackCoeficientPair>();
        pair->keyword = one.attack;
        pair->bonuses->_addBonus(percent(one.percent));
        pair->bonuses->_addBonus(points(one.points));
        health._getAttackCoeficients().push_back(pair);
    }
}

}  // namespace

TEST(Bonuses, ManagersTruncateTheValueAndKeepersRoundTheChangeUp) {
    struct Case {
        int basic, percent, points, kept, applied;
    };
    // 15 percent of 10 is 1.5. The manager cuts 11.5 to 11, while the keeper rounds the change up
    // to 2 and gives 12. For -15 percent the change of -1.5 goes up to -1, which gives 9. At -55
    // percent of 100 the manager must give 44, although exact arithmetic would give 45.
    for (const Case& c : {Case{10, 15, 0, 11, 12}, Case{10, -15, 0, 8, 9}, Case{10, 15, 3, 14, 15},
                          Case{100, -55, 0, 44, 45}, Case{100, -30, 0, 70, 70}}) {
        // The manager passes each new result on to `value`, so `value` has to be declared first
        // and outlive it.
        Value value;
        BonusManager manager(c.basic, value);
        BonusKeeper keeper;
        for (const auto& bonus : {percent(c.percent), points(c.points)}) {
            manager._addBonus(bonus);
            keeper._addBonus(bonus);
        }
        EXPECT_EQ(value.current, c.kept) << c.basic << " with " << c.percent;
        EXPECT_EQ(keeper._applyBonusesOnValue(c.basic), c.applied) << c.basic << " with " << c.percent;
    }
}

// If several coefficients match the weapon's attack types, the last one counts. The attacker and its player
// gain as much experience as the target loses hit points.
TEST(Damage, CriticalHitsApplyBeforeArmourAndCoefficients) {
    struct Case {
        int damage;
        std::shared_ptr<SpecEfCritical> critical;
        std::vector<std::shared_ptr<Bonus>> armor;
        std::vector<Coefficient> coefficients;
        int taken;
    };
    // A critical hit adds 50 percent and 5 points.
    const auto always = std::make_shared<SpecEfCritical>(101, 50, 5);
    // The first number is the chance. With 101 the hit is critical and with 0 it isn't, so the
    // expected results don't depend on luck.
    const auto never = std::make_shared<SpecEfCritical>(0, 50, 5);
    const Case cases[] = {
        {21, always, {}, {}, 36},  // 21 + 10 + 5
        {21, never, {}, {}, 21},
        {21, always, {percent(-50)}, {{"laser", 50, 0}}, 9},  // 36 - 18 = 18; the coefficient halves the rest
        {100, nullptr, {percent(-55)}, {}, 45},
        {10, nullptr, {percent(-25), points(-3)}, {}, 5},  // 10 - 2 - 3
        {7, nullptr, {}, {{"laser", 50, 1}}, 2},           // half of 7 is 3.5, truncated to 3; minus 1
        {100, nullptr, {}, {{"laser", 90, 0}, {"beam", 20, 0}}, 80},
        {100, nullptr, {}, {{"beam", 20, 0}, {"rocket", 90, 0}}, 80},  // the weapon has no rockets
        {100, nullptr, {}, {{"beam", -50, 0}}, 150},
        {10, nullptr, {points(-10)}, {}, 0},
        {1000, nullptr, {}, {}, 200},  // the target has only 200 hit points left
    };
    for (const Case& c : cases) {
        auto gun = towerType("Gun", 100);
        // The weapon's own damage is 0, because the amount is handed to `_hurt` below.
        gun->fire = {weapon<AttackFactoryBasic>(0, 30, 100)};
        gun->fire[0]->parts.attackFactory->_getAttackTypes() = {"laser", "beam"};
        auto target = unitType("Target", 200, 0);
        for (const auto& bonus : c.armor) target->hurt->armor->_getBonusKeeper()._addBonus(bonus);
        protect(*target->hurt->health, c.coefficients);
        SmallBattle battle({gun, target});
        Entity& attacker = battle.tower(*battle.left, "Gun", {5, 5});
        Entity& hurt = battle.unit(*battle.right, "Target", {25, 5});
        AttackFactoryAbstract& attack = attacker._getFireModules()[0]->_getAttackFactory();
        // Armour and coefficients were set on the type before the battle was created, but the
        // critical hit is added to the weapon of the placed tower.
        if (c.critical) attack._addSpecialEffect(c.critical);

        hurt._getHurtModule()._hurt({c.damage, &attack});
        // In the last case the unit has just been destroyed, and its hit points must still be
        // readable.
        EXPECT_EQ(200 - hurt._getHurtModule()._getHealthClass()._getActualHitPoints(), c.taken);
        EXPECT_EQ(attacker._getEconomicModule()._getExperiences(), c.taken);
        EXPECT_EQ(battle.left->_getResources()._experiences(), c.taken);
    }
}

// No random number may be drawn for a destroyed unit.
TEST(Damage, ADestroyedUnitTakesNoDamageAndPaysItsRewardOnce) {
    auto gun = towerType("Gun", 100);
    gun->fire = {weapon<AttackFactoryBasic>(0, 30, 100)};
    auto target = unitType("Target", 200, 0);
    target->economic->destroyReward = 7;
    target->economic->destroyRewardXP = 11;
    SmallBattle battle({gun, target});
    AttackFactoryAbstract& attack =
        battle.tower(*battle.left, "Gun", {5, 5})._getFireModules()[0]->_getAttackFactory();
    // Gives the weapon an effect that depends on chance. Without it, a hit would have no critical
    // chance to draw a number for, and the comparison of the random state below would prove
    // little.
    attack._addSpecialEffect(std::make_shared<SpecEfCritical>(0, 0, 0));
    Entity& hurt = battle.unit(*battle.right, "Target", {25, 5});
    // The hits take 150, then the remaining 50, then nothing. That makes 200 experience points,
    // plus the reward of 11 paid once.
    for (int i = 0; i < 3; ++i) hurt._getHurtModule()._hurt({150, &attack});
    EXPECT_EQ(battle.left->_getResources()._gold(), SmallBattle::GOLD + 7);
    EXPECT_EQ(battle.left->_getResources()._experiences(), 200 + 11);
    EXPECT_TRUE(battle.right->_getOwner()._getUnits().empty());

    // A draw would change the generator's state and so shift the random results that come after it
    // in the battle.
    const uint64_t randomState = battle.world->_getRandom().state();
    hurt._getHurtModule()._hurt({150, &attack});
    EXPECT_EQ(battle.world->_getRandom().state(), randomState);
}
