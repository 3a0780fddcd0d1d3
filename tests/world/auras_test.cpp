/*
 * Checks what a tower or its tile does for towers and their owner: healing, effects lent to
 * weapons, income and range. Each test defines tower types, places them in a SmallBattle and reads
 * the state of towers or player before and after ticks or the destruction of the source.
 * Neighbours of cell (5, 5) are within the range that extra() sets, and a tower at (9, 5) is
 * outside it.
 */
#include <gmock/gmock.h>

#include "battle_fixture.h"

using namespace qor;

namespace {

int hitPoints(const Entity& entity) {
    return entity._getHurtModule()._getHealthClass()._getActualHitPoints();
}

// Wraps a module's settings for the extraModules of a tower type. The range is written into the
// caller's own object, not into a copy.
std::shared_ptr<AnonymousModulePair> extra(std::shared_ptr<ExtraModuleSettings> settings) {
    settings->range = std::make_shared<RangeBasic>(0, 100);
    auto pair = std::make_shared<AnonymousModulePair>();
    pair->settings = std::move(settings);
    return pair;
}

}  // namespace

// Every 45 ticks, or 36 at 24 ticks a second, the weakest damaged tower in range gets 10 points, up to its
// maximum. Without a damaged tower no random number is drawn.
TEST(Auras, AHealerRegularlyHealsTheWeakestTowerInRange) {
    // The configured frequency stays 45 in both runs. SmallBattle converts it when it reads the
    // configuration back: 45 * 24 / 30 = 36.
    for (const auto& [framesPerSecond, period] : {std::pair(30, 45), std::pair(24, 36)}) {
        auto repair = std::make_shared<RepairModuleSettings>();
        // Equal limits make each healing exactly 10 points, so the results below are exact.
        repair->minHeal = repair->maxHeal = 10;
        repair->frequency = 45;
        repair->aiming->steps = {std::make_shared<AimSelectionPair>(AimSelectionPair::HEALTH, true)};
        auto healer = towerType("Healer", 100);
        healer->extraModules = {extra(repair)};
        SmallBattle battle({healer, towerType("Tower", 100)}, framesPerSecond);
        Player& own = *battle.left;
        Entity& before = battle.tower(own, "Tower", {4, 5});
        Entity& sold = battle.tower(own, "Tower", {5, 4});
        // This tower is in range and gets damaged later, but a sold tower must not be healed.
        sold._setSold();
        Entity& healing = battle.tower(own, "Healer", {5, 5});
        Entity& after = battle.tower(own, "Tower", {6, 5});
        Entity& far = battle.tower(own, "Tower", {9, 5});
        Entity& foe = battle.tower(*battle.right, "Tower", {5, 6});
        // All towers are still complete, so a whole period must pass without a change of the
        // random state.
        const uint64_t randomState = battle.world->_getRandom().state();
        battle.tick(period);
        EXPECT_EQ(battle.world->_getRandom().state(), randomState);
        // A positive change takes points away: these towers fall to 85, and the next one to 80.
        for (Entity* tower : {&far, &foe, &after, &sold}) tower->_getHurtModule()._artificalHealthChange(15);
        before._getHurtModule()._artificalHealthChange(20);
        // The first healing raises the weakest tower from 80 to 90. Now the one with 85 is the
        // weakest, and the second healing raises it to 95.
        battle.tick(2 * period);
        EXPECT_EQ(hitPoints(before), 90);
        EXPECT_EQ(hitPoints(after), 95);
        // Again each tower is healed once: 90 becomes 100, and 95 stops at the maximum of 100.
        battle.tick(2 * period);
        EXPECT_EQ(hitPoints(before), 100);
        EXPECT_EQ(hitPoints(after), 100);
        EXPECT_EQ(hitPoints(far), 85);
        EXPECT_EQ(hitPoints(foe), 85);
        EXPECT_EQ(hitPoints(sold), 85);

        // The tower is damaged and in range, so only the loss of the healer can keep it at 50.
        after._getHurtModule()._artificalHealthChange(50);
        healing._getHurtModule()._destroyUnit();
        battle.tick(2 * period);
        EXPECT_EQ(hitPoints(after), 50);
    }
}

// The tower with the effect may be built before or after the tower with the weapon.
TEST(Auras, WeaponsInRangeHaveTheEffectUntilItsTowerIsDestroyed) {
    auto lent = std::make_shared<SpecEfModuleSettings>();
    lent->effect = std::make_shared<SpecEfCritical>(101, 100, 0);
    auto helper = towerType("Helper", 100);
    helper->extraModules = {extra(lent)};
    auto gun = towerType("Gun", 100);
    // Two weapons with different fire modes show that the effect reaches each weapon of a tower,
    // which makes 2 effects per tower.
    gun->fire = {weapon<AttackFactoryBasic>(10, 30, 100), weapon<AttackFactoryBasic>(10, 30, 100, 1)};
    SmallBattle battle({helper, gun});
    Player& own = *battle.left;
    const auto effects = [](const Entity& tower) {
        size_t sum = 0;
        for (const auto& fire : tower._getFireModules())
            sum += fire->_getAttackFactory()._getSpecialEffects().size();
        return sum;
    };
    Entity& before = battle.tower(own, "Gun", {4, 5});
    Entity& helping = battle.tower(own, "Helper", {5, 5});
    Entity& after = battle.tower(own, "Gun", {6, 5});
    Entity& far = battle.tower(own, "Gun", {9, 5});
    EXPECT_EQ(effects(before), 2);
    EXPECT_EQ(effects(after), 2);
    EXPECT_EQ(effects(far), 0);
    // No tick runs before the checks, so the destruction itself must remove the effects.
    helping._getHurtModule()._destroyUnit();
    EXPECT_EQ(effects(before), 0);
    EXPECT_EQ(effects(after), 0);
}

// An income bonus of 120 is 0.5 gold per tick, until the tower is destroyed. The range bonus applies to
// aiming and firing.
TEST(Auras, ATileGivesItsTowerIncomeAndRange) {
    auto gun = towerType("Gun", 100);
    gun->fire = {weapon<AttackFactoryBasic>(10, 30, 100)};
    SmallBattle battle({gun});
    battle.map->_getMapObjectByPosition({5, 5}).buildBonuses = {
        std::make_shared<BonusPlacerPair>("player_income", 120),
        std::make_shared<BonusPlacerPair>("max_range", 20)};
    Entity& tower = battle.tower(*battle.left, "Gun", {5, 5});
    EXPECT_EQ(battle.left->_getResources()._income(), 0.5);
    // Aiming and firing have separate areas, and the bonus must raise both from the weapon's 100
    // to 120.
    const RangeBasic& range = tower._getFireModules()[0]->_getRange();
    EXPECT_EQ(range._getFireRangeArea()._getMaxRangeKeeper()._getActualValue(), 120);
    EXPECT_EQ(range._getAimRangeArea()._getMaxRangeKeeper()._getActualValue(), 120);
    // The fixture sets the default income to 0, so 48 ticks at 0.5 add exactly 24 gold.
    battle.tick(48);
    EXPECT_EQ(battle.left->_getResources()._gold(), SmallBattle::GOLD + 24);
    tower._getHurtModule()._destroyUnit();
    EXPECT_EQ(battle.left->_getResources()._income(), 0);
}
