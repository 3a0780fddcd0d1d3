/*
 * Gives a player levels and upgrades, plays single ticks and checks what is unlocked, paid for and
 * changed. The fixture packs the levels and one group of upgrades into a battle configuration;
 * experience then raises the level, levels grant points and gold, and purchases spend them. A
 * purchase is sent as an order for the next tick, so a test must play that tick before it looks at
 * the result. Effects work on two paths, on entities that exist already and on the factories that
 * make later ones. The last test leaves out levels and purchases and places effects directly.
 */
#include <gmock/gmock.h>

#include "battle_fixture.h"
#include "world/orders/production.h"
#include "world/upgrades/effects.h"

using namespace qor;

namespace {

// The number is only a label and may skip values, since levels follow each other in list order.
// Points, gold and lives are granted together as one reward when the level is reached.
std::shared_ptr<RpgLevelTemplate> level(int number, int experience, int points, int gold = 0, int lives = 0) {
    auto level = std::make_shared<RpgLevelTemplate>();
    level->level = number;
    level->xpRequirement->experience = experience;
    auto reward = std::make_shared<RpgRewardBasic>();
    reward->skillPoints = points;
    reward->gold = gold;
    reward->lives = lives;
    level->rewards = {reward};
    return level;
}

// An upgrade that costs one skill point and 100 gold. It is unlocked at the given level.
std::shared_ptr<RpgUpgradeBacis> item(const char* id, int fromLevel,
                                      std::vector<std::shared_ptr<RpgActionPair>> effects = {}) {
    auto item = std::make_shared<RpgUpgradeBacis>();
    item->id = id;
    item->groupId = "group";
    auto requirement = std::make_shared<RpgRequirement>();
    // Tests replace or clear this default requirement to try other conditions.
    requirement->needs = {std::make_shared<RpgNeedLevel>(fromLevel)};
    item->requirements = {requirement};
    auto price = std::make_shared<RpgPrice>();
    price->skillPoints = 1;
    price->gold = 100;
    item->prices = {price};
    item->effects = std::move(effects);
    return item;
}

// The Settings type decides whether the placer works on an entity or on a factory. The action name
// is appended to a common prefix, and a special effect is passed only where shots are to gain one.
template <class Settings>
std::shared_ptr<RpgActionPair> effect(const char* action, const char* placer, const char* factory,
                                      std::shared_ptr<Bonus> bonus,
                                      std::shared_ptr<ISpecialEffect> special = nullptr) {
    auto settings = std::make_shared<Settings>();
    settings->placer = placer;
    settings->factoryName = factory;
    settings->bonus = std::move(bonus);
    settings->effect = std::move(special);
    return std::make_shared<RpgActionPair>(std::string("world.actions.rpgActions.") + action, settings);
}

class UpgradesTest : public testing::Test {
protected:
    // Must be called before any other helper, since battle and own are empty until then. The
    // single group holds the upgrades in the order given, which is also the order in which they
    // are offered.
    void start(std::vector<std::shared_ptr<RpgLevelTemplate>> levels,
               std::vector<std::shared_ptr<RpgUpgradeBacis>> items,
               std::vector<std::shared_ptr<TowerFactorySettings>> types = {}) {
        auto keeper = std::make_shared<LevelTemplatesKeeper>();
        keeper->levels = std::move(levels);
        auto group = std::make_shared<RpgUpgradeGroup>();
        group->groupId = "group";
        group->upgrades = std::move(items);
        EmptyBattleConfig config;
        config.settings = std::move(types);
        config.rpg = std::make_shared<RpgLogic>(std::vector{group}, keeper);
        battle = std::make_unique<SmallBattle>(config);
        // Points into the battle, so it has to be set again whenever the battle is replaced.
        own = battle->left.get();
    }
    RpgLogic& rpg() const { return own->_getRpgLogic(); }
    ResourcesContainer& resources() const { return own->_getResources(); }
    RpgUpgradeGroup& group() const { return *rpg()._getUpgradeGroups()[0]; }
    // Takes the index in the group, not the id: buy(0) orders upgrade "1". Nothing is bought until
    // the next tick is played, and the conditions are checked then. The index is captured by value
    // because the order outlives this call.
    void buy(int item) const {
        battle->world->_addDispatcherAction(actionOnce(battle->world->_getCurrentTick() + 1, [this, item] {
            rpg()._purchaseUpgrade(*group().upgrades[item]);
        }));
    }

    std::unique_ptr<SmallBattle> battle;
    Player* own = nullptr;
};

}  // namespace

// A player rises by at most one level per tick. Level 1 needs no experience, so it is reached in tick 1.
TEST_F(UpgradesTest, ExperienceRaisesTheLevelByOneInEachTick) {
    start({level(1, 0, 0), level(2, 100, 1, 50), level(5, 200, 2, 0, 3), level(6, 1000, 1)}, {});
    EXPECT_EQ(rpg()._getCurrentLevel(), nullptr);
    battle->tick();
    EXPECT_EQ(rpg()._getCurrentLevel()->level, 1);
    // Enough for the levels at 100 and 200 but not for the one at 1000. Both could be reached at
    // once, yet the next tick brings only level 2.
    resources()._setExperiences(999);
    battle->tick();
    EXPECT_EQ(rpg()._getCurrentLevel()->level, 2);
    EXPECT_EQ(resources()._skillPoints(), 1);
    EXPECT_EQ(resources()._gold(), SmallBattle::GOLD + 50);
    battle->tick();
    EXPECT_EQ(rpg()._getCurrentLevel()->level, 5);
    battle->tick(10);
    EXPECT_EQ(rpg()._getCurrentLevel()->level, 5);
    // One point from level 2 and two from level 5.
    EXPECT_EQ(resources()._skillPoints(), 3);
    EXPECT_EQ(resources()._lifes(), SmallBattle::LIVES + 3);
    // The counter holds positions in the list, not level numbers: level 5 is the third level.
    EXPECT_THAT(own->_getOwner()._getCounter().levelsReached, testing::ElementsAre(1, 2, 3));
    // Exactly the required experience is enough. Level 6 is the last one, so no next level
    // remains.
    resources()._setExperiences(1000);
    battle->tick(2);
    EXPECT_EQ(rpg()._getNextLevel(), nullptr);
}

// A player may order an upgrade twice before the first order is carried out.
TEST_F(UpgradesTest, UpgradesAreBoughtOnceAndOnlyIfAllConditionsAreMet) {
    start({level(1, 0, 5)}, {item("1", 1), item("2", 1), item("3", 2), item("4", 1)});
    // Level 1 is reached in this tick and brings the 5 skill points that the purchases need.
    battle->tick();
    buy(0);
    buy(0);
    battle->tick();
    // The current upgrade is the next one on offer. Had the repeated order been carried out too, 3
    // points and 800 gold would be left instead of 4 and 900.
    EXPECT_EQ(group()._getCurrentUpgrade()->id, "2");
    EXPECT_EQ(resources()._skillPoints(), 4);
    EXPECT_EQ(resources()._gold(), 900);

    group().upgrades[1]->prices[0]->neededXP = 10;  // required experience, which the upgrade doesn't spend
    buy(1);
    battle->tick();
    EXPECT_EQ(group()._getCurrentUpgrade()->id, "2");
    resources()._setExperiences(10);
    // The experience is now sufficient, but the gold is one short, so the order must take neither
    // gold nor skill points.
    resources()._setGold(99);
    buy(1);
    battle->tick();
    EXPECT_EQ(group()._getCurrentUpgrade()->id, "2");
    EXPECT_EQ(resources()._skillPoints(), 4);
    resources()._setGold(100);
    buy(1);
    battle->tick();
    // A price equal to the whole stock can be paid: 100 gold less 100 leaves 0, while the 10
    // experience stay.
    EXPECT_EQ(resources()._gold(), 0);
    EXPECT_EQ(resources()._experiences(), 10);

    // Plenty of gold, so that the two orders below can't fail for lack of money.
    resources()._setGold(1000);
    // Neither can be bought: upgrade "3" needs level 2, and upgrade "4" is only offered after it.
    for (const int locked : {2, 3}) buy(locked);
    battle->tick();
    EXPECT_EQ(group()._getCurrentUpgrade()->id, "3");
    EXPECT_EQ(resources()._gold(), 1000);
    EXPECT_EQ(resources()._skillPoints(), 3);
}

// A requirement is only fulfilled if all its conditions are. An upgrade needs one of its requirements.
TEST_F(UpgradesTest, OneFulfilledRequirementUnlocksAnUpgrade) {
    // Both needs go into one requirement, so level and experience must be met together.
    const auto needs = [](int wantedLevel, int experience) {
        auto requirement = std::make_shared<RpgRequirement>();
        requirement->needs = {std::make_shared<RpgNeedLevel>(wantedLevel),
                              std::make_shared<RpgNeedXP>(experience)};
        return requirement;
    };
    auto first = item("1", 9), second = item("2", 9), never = item("3", 1);
    // Either level 2, or level 1 with 50 experience. Level 2 takes 1000 experience and stays out
    // of reach here, so only the second choice can unlock the upgrade.
    first->requirements = {needs(2, 0), needs(1, 50)};
    auto bought = std::make_shared<RpgNeedPurchasedItem>();
    bought->itemId = "1";
    // Replaces the need for level 9, which no level in this test could meet.
    second->requirements[0]->needs = {bought};
    // An empty list of requirements means that the upgrade stays locked, not that it is free to
    // buy.
    never->requirements.clear();
    start({level(1, 0, 3), level(2, 1000, 0)}, {first, second, never});
    // One less than the second choice asks for. The two ticks that follow reach level 1, so only
    // the experience is missing.
    resources()._setExperiences(49);
    battle->tick(2);
    EXPECT_TRUE(group().upgrades[0]->locked);
    resources()._setExperiences(50);
    battle->tick();
    EXPECT_FALSE(group().upgrades[0]->locked);
    EXPECT_TRUE(group().upgrades[1]->locked);
    buy(0);
    battle->tick();
    // The purchase of "1" unlocks "2" within the same tick.
    EXPECT_FALSE(group().upgrades[1]->locked);
    buy(1);
    battle->tick(10);
    EXPECT_TRUE(group().upgrades[2]->locked);
}

// An upgrade by 10 % raises the maximum damage from 15 to 16. Units on the map and units that are leaving the
// base get it one tick after the purchase. Units that wait in the base don't get it, but units that are
// created later do.
TEST_F(UpgradesTest, UpgradesChangeExistingAndFutureEntities) {
    auto unit = unitType("Unit", 50, 2400);
    unit->fire = {weapon<AttackFactoryBasic>(9, 30, 100)};
    // The fraction is dropped after the bonus: 15 plus 10 % is 16.5 and becomes 16, while the
    // minimum of 9 gives 9.9 and stays 9.
    unit->fire[0]->parts.attackFactory->_setMaxDamage(15);
    auto tower = towerType("Tower", 100);
    // The second weapon belongs to fire mode 1, so the range checks also cover a weapon that isn't
    // in use.
    tower->fire = {weapon<AttackFactoryBasic>(9, 30, 100), weapon<AttackFactoryBasic>(9, 30, 100, 1)};
    tower->production->requiredGold = 100;
    // Long enough that the growing tower is still being built when both upgrades arrive.
    tower->production->duration = 100;
    // True makes the bonus a percentage, false an amount to add: 10 % damage, and 15 more range.
    const auto damage = std::make_shared<Bonus>(10, true), range = std::make_shared<Bonus>(15, false);
    using OnFactory = RpgSettingsForPlacerOnFactory;
    using OnEntity = RpgSettingsForPlacerOnEntity;
    auto boost = std::make_shared<RangeBoostSettings>();
    boost->bonus = std::make_shared<Bonus>(50, true);
    start(
        {level(1, 0, 5)},
        {item("1", 1,
              {effect<OnFactory>("ActionRpgUpgradeFactory", "PlacerDamageBoth", "Unit", damage),
               effect<OnEntity>("ActionRpgUpgradeEntity", "EntityPlacerDamageBoth", "Unit", damage),
               effect<OnFactory>("ActionRpgUpgradeFactory", "PlacerRange", "Tower", range),
               effect<OnEntity>("ActionRpgUpgradeEntity", "EntityPlacerRange", "Tower", range),
               effect<OnEntity>("ActionRpgUpgradeBuildingTower", "EntityPlacerRange", "Tower", range)}),
         item("2", 1, {std::make_shared<RpgActionPair>("world.actions.rpgActions.RangeBoostAction", boost)})},
        {unit, tower});

    Entity& walking = battle->unit(*own, "Unit", {5, 5});
    // Both are produced but not on the map. The next two lines put one among the units about to
    // leave and the other into the base.
    Entity &leaving = SmallBattle::made(*own, "Unit"), &waiting = SmallBattle::made(*own, "Unit");
    own->_getOwner()._addPrereleaseUnit(leaving);
    own->_addUnitToEntityContainer(waiting);
    // Same type but another owner, to show that the upgrade stays with its buyer.
    Entity& foe = battle->unit(*battle->right, "Unit", {25, 5});
    Entity &standing = battle->tower(*own, "Tower", {3, 3}), &growing = SmallBattle::made(*own, "Tower");
    battle->order<ActionTowerBuild>(growing, GridPoint{3, 4}, "id");
    battle->tick(5);
    buy(0);
    battle->tick();
    const auto damageOf = [](const Entity& entity) {
        const AttackFactoryAbstract& attack = entity._getFireModules()[0]->_getAttackFactory();
        return std::pair(attack._getMinDamage(), attack._getMaxDamage());
    };
    // The purchase was carried out in this tick, but its effect reaches entities only in the next.
    EXPECT_EQ(damageOf(walking), std::pair(9, 15));
    battle->tick();
    // The last unit is made after the upgrade and gets its damage from the changed factory.
    for (const Entity* reached : {&walking, &leaving, &SmallBattle::made(*own, "Unit")})
        EXPECT_EQ(damageOf(*reached), std::pair(9, 16));
    for (const Entity* untouched : {&waiting, &foe, &SmallBattle::made(*battle->right, "Unit")})
        EXPECT_EQ(damageOf(*untouched), std::pair(9, 15));

    // Checks the ranges for aiming and firing of all weapons.
    const auto expectRange = [](const Entity& entity, int pixels) {
        for (const auto& fire : entity._getFireModules()) {
            const RangeBasic& reach = fire->_getRange();
            EXPECT_EQ(reach._getAimRangeArea()._getMaxRangeKeeper()._getActualValue(), pixels);
            EXPECT_EQ(reach._getFireRangeArea()._getMaxRangeKeeper()._getActualValue(), pixels);
        }
    };
    // 100 plus 15, for the finished tower, the one under construction and a new one.
    for (const Entity* reached : {&standing, &growing, &SmallBattle::made(*own, "Tower")})
        expectRange(*reached, 115);
    buy(1);  // adds 50 % of the basic range of 100; an earlier upgrade added 15
    // One tick for the purchase and one for its effect. The result is 100 + 15 + 50 = 165; a
    // percentage of the raised range would give 172.5.
    battle->tick(2);
    for (const Entity* reached : {&standing, &growing, &SmallBattle::made(*own, "Tower")})
        expectRange(*reached, 165);
    expectRange(walking, 100);
}

// Entities that don't have a property, such as the speed of a tower, aren't changed.
TEST_F(UpgradesTest, EachUpgradeChangesItsOwnProperty) {
    auto unit = unitType("Unit", 50, 2400);
    unit->fire = {weapon<AttackFactoryBasic>(15, 30, 100)};
    // No levels and no upgrades are needed, because the effects are placed by hand.
    start({}, {}, {unit, towerType("Tower", 100)});
    const auto critical = std::make_shared<SpecEfCritical>(20, 100, 0);
    // The third value is the damage that armour leaves of 100 points.
    const auto values = [](const Entity& entity) {
        const FireMBasic& fire = *entity._getFireModules()[0];
        // Speed, fire rate, armour, maximum damage and number of special effects, in the order of
        // the expected lists. The entity needs a move module and a weapon, so this suits units,
        // not towers.
        return std::vector{
            entity._getMoveModule()->_getSpeedClass()._getPseudoCurrentSpeed(),
            fire._getFireRate()._getActualFireRate(),
            entity._getHurtModule()._getArmorClass()._getBonusKeeper()._applyBonusesOnValue(100),
            fire._getAttackFactory()._getMaxDamage(),
            static_cast<int>(fire._getAttackFactory()._getSpecialEffects().size())};
    };
    // The rows build on each other, so their order matters: each list contains the changes of the
    // rows before. Speed goes from 2400 to 3600, fire rate from 30 to 27, and damage from 15 to 13
    // (13.5 without its fraction), then to 16.
    const struct {
        const char* stat;
        std::shared_ptr<Bonus> bonus;
        std::shared_ptr<ISpecialEffect> special;
        std::vector<int> expected;
    } cases[] = {
        {"Speed", std::make_shared<Bonus>(50, true), nullptr, {3600, 30, 100, 15, 0}},
        {"FireRate", std::make_shared<Bonus>(-10, true), nullptr, {3600, 27, 100, 15, 0}},
        {"Armor", std::make_shared<Bonus>(-25, true), nullptr, {3600, 27, 75, 15, 0}},
        {"DamageBoth", std::make_shared<Bonus>(-10, true), nullptr, {3600, 27, 75, 13, 0}},
        {"DamageBoth", std::make_shared<Bonus>(3, false), nullptr, {3600, 27, 75, 16, 0}},
        {"Critical", std::make_shared<Bonus>(), critical, {3600, 27, 75, 16, 1}},
    };
    Entity &old = battle->unit(*own, "Unit", {5, 5}), &tower = battle->tower(*own, "Tower", {3, 3});
    EXPECT_EQ(values(old), (std::vector{2400, 30, 100, 15, 0}));
    // Applies one effect on both paths, first to the entities on the map and then to the player's
    // factories, so that old and new units can be compared.
    const auto place = [&](const std::string& stat, const std::shared_ptr<Bonus>& bonus,
                           const std::shared_ptr<ISpecialEffect>& special) {
        const auto onEntity =
            effect<RpgSettingsForPlacerOnEntity>("", ("EntityPlacer" + stat).c_str(), "Unit", bonus, special);
        // Casting to a reference throws if the settings have another type, so a mistake here can't
        // pass unnoticed.
        const auto& placer = dynamic_cast<RpgSettingsForPlacerOnEntity&>(*onEntity->settings);
        placer._placeEffect(old);
        // The tower lacks some of these properties, and placing the effect on it must not fail.
        placer._placeEffect(tower);
        const auto onFactories = effect<RpgSettingsForPlacerOnFactory>(
            "ActionRpgUpgradeAllFactories", ("Placer" + stat).c_str(), "", bonus, special);
        effectOf (*onFactories)(own->_getOwner());
    };
    for (const auto& [stat, bonus, special, expected] : cases) {
        place(stat, bonus, special);
        EXPECT_EQ(values(old), expected) << stat;
        EXPECT_EQ(values(SmallBattle::made(*own, "Unit")), expected) << stat;
    }
    // Only entities that are created later get slowing shots.
    place("Critical", std::make_shared<Bonus>(), std::make_shared<SpecEfSlowPerc>());
    EXPECT_EQ(values(old).back(), 1);
    // The new unit has the critical and the slowing effect, while the old one keeps just the
    // critical one.
    EXPECT_EQ(values(SmallBattle::made(*own, "Unit")).back(), 2);
}
