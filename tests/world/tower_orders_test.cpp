#include "world/orders/tower_orders.h"

#include <gmock/gmock.h>

#include "battle_fixture.h"

using namespace qor;

namespace {

class TowerOrdersTest : public testing::Test {
protected:
    TowerOrdersTest() {
        small = towerType("Small", 80);
        big = towerType("Big", 200);
        for (const auto& type : {small, big}) {
            type->production->requiredGold = 200;
            type->production->duration = 300;
            type->production->productionGroup = "towers";
        }
        upgrade = std::make_shared<Upgrade>();
        upgrade->upgradeFactoryId = "Big";
        upgrade->gold = 50;
        upgrade->upgradeTime = 90;
        small->production->upgrades = {upgrade};
    }

    Entity& start(int framesPerSecond = 30) {
        battle = std::make_unique<SmallBattle>(
            std::vector<std::shared_ptr<TowerFactorySettings>>{small, big, unitType("Unit", 1000, 1)},
            framesPerSecond);
        own = battle->left.get();
        return battle->tower(*own, "Small", {5, 5});
    }
    void buyUpgrade(Entity& tower) {
        battle->order<ActionUpgrade>(tower, *tower._getParentFactory()._getProductionInfo().upgrades[0], true,
                                     "id");
    }
    void toggle(Entity& tower, int mode) { battle->order<ActionToggleMode>(tower, mode, "id"); }

    double gold() const { return own->_getResources()._gold(); }
    const std::vector<Entity*>& towers() const { return own->_getOwner()._getTowers(); }
    bool isFree(GridPoint cell) const { return battle->map->_getMapObjectByPosition(cell)._isWalkable(); }

    std::shared_ptr<TowerFactorySettings> small, big;
    std::shared_ptr<Upgrade> upgrade;
    std::unique_ptr<SmallBattle> battle;
    Player* own = nullptr;
};

int hitPoints(const Entity& entity) {
    return entity._getHurtModule()._getHealthClass()._getActualHitPoints();
}

}  // namespace

// The upgrade costs 50 gold at once and takes 90 ticks. The new tower has full health and the old experience.
TEST_F(TowerOrdersTest, ABoughtUpgradeReplacesTheTower) {
    small->fire = {weapon<AttackFactoryBasic>(10, 30, 100), weapon<AttackFactoryBasic>(10, 30, 100, 1)};
    big->fire = {weapon<AttackFactoryBasic>(10, 30, 100)};  // the new tower has no fire mode 1
    Entity& old = start();
    own->_getResources()._setGold(60);
    old._getHurtModule()._artificalHealthChange(30);
    old._getEconomicModule()._setExperiances(123);
    toggle(old, 1);
    battle->tick();
    old._getFireModules()[1]->takeOverAngle(70);
    buyUpgrade(old);
    battle->tick(90);
    EXPECT_EQ(gold(), 10);
    EXPECT_THAT(towers(), testing::ElementsAre(&old));
    battle->tick();
    ASSERT_EQ(towers().size(), 1);
    const Entity& tower = *towers()[0];
    EXPECT_EQ(tower._getParentFactory()._getFactoryName(), "Big");
    EXPECT_EQ(hitPoints(tower), 200);
    EXPECT_EQ(tower._getEconomicModule()._getExperiences(), 123);
    EXPECT_EQ(tower._getCurrentFireModeIndex(), 0);
    EXPECT_EQ(tower._getFireModules()[0]->_getCanonAngle(), 70);
    EXPECT_EQ(tower._getGridTile()->position, (GridPoint{5, 5}));
    EXPECT_FALSE(isFree({5, 5}));
    EXPECT_FALSE(old._getCanBeUsed());
    EXPECT_EQ(own->_getLimiter()._getCurrentTowersTotal(), 1);
    towers()[0]->_getHurtModule()._destroyUnit();
    EXPECT_EQ(own->_getLimiter()._getCurrentTowersTotal(), 0);
    EXPECT_TRUE(isFree({5, 5}));
}

TEST_F(TowerOrdersTest, AnUpgradeThatCantBePaidChangesNothing) {
    Entity& tower = start();
    own->_getResources()._setGold(49);
    buyUpgrade(tower);
    battle->tick(100);
    EXPECT_EQ(gold(), 49);
    EXPECT_THAT(towers(), testing::ElementsAre(&tower));
    own->_getResources()._setGold(50);  // now there is enough gold
    buyUpgrade(tower);
    battle->tick(91);
    EXPECT_EQ(towers()[0]->_getParentFactory()._getFactoryName(), "Big");
}

// The player may press the upgrade button twice.
TEST_F(TowerOrdersTest, ASecondOrderDuringAnUpgradeCostsNothing) {
    Entity& tower = start();
    own->_getResources()._setGold(200);
    buyUpgrade(tower);
    battle->tick(20);
    buyUpgrade(tower);
    battle->tick(120);
    EXPECT_EQ(gold(), 150);
    ASSERT_EQ(towers().size(), 1);
    EXPECT_EQ(towers()[0]->_getParentFactory()._getFactoryName(), "Big");
}

// The tower needs 100 experience. Its player must own 50 gold, but keeps it. Towers are checked every 6
// ticks, beginning with tick 1.
TEST_F(TowerOrdersTest, TowersWithEnoughExperienceAreUpgradedForFree) {
    auto automatic = std::make_shared<Upgrade>(*upgrade);
    automatic->entityXP = 100;
    automatic->time = 20;
    small->production->autoUpgrade = automatic;
    Entity& tower = start();
    battle->tick(19);
    tower._getEconomicModule()._setExperiances(99);
    battle->tick(20);
    EXPECT_TRUE(tower._canBeUpgraded());
    tower._getEconomicModule()._setExperiances(100);  // the tower's experience is next checked at tick 43
    ASSERT_EQ(battle->world->_getCurrentTick(), 39);
    battle->tick(4 + 89);
    EXPECT_THAT(towers(), testing::ElementsAre(&tower));
    battle->tick();  // the upgrade begins at tick 43 and takes 90 ticks
    EXPECT_THAT(towers(), testing::Not(testing::ElementsAre(&tower)));
    EXPECT_EQ(towers()[0]->_getEconomicModule()._getLastLevelExperiences(), 100);
    EXPECT_EQ(gold(), SmallBattle::GOLD);
}

// The payment is 75 percent of 200 gold, times 60 of 80 hit points: 112.5. Building takes 300 ticks, or 240
// at 24 ticks a second.
TEST_F(TowerOrdersTest, ASaleTakesHalfTheBuildTimeAndPaysByHealth) {
    for (const auto& [framesPerSecond, ticks] : {std::pair(30, 150), std::pair(24, 120)}) {
        Entity& tower = start(framesPerSecond);
        buyUpgrade(tower);  // never completed; its 50 gold are lost
        battle->tick(10);
        tower._getHurtModule()._artificalHealthChange(20);
        battle->order<ActionSell>(tower);
        battle->order<ActionSell>(tower);
        EmptyBattleConfig other;  // reading another configuration doesn't change the running battle
        other.economy->sellCoeficient = 0;
        readBattleConfig(writeBattleConfig(other));
        battle->tick(ticks);
        EXPECT_THAT(towers(), testing::ElementsAre(&tower));
        EXPECT_EQ(gold(), 950);
        battle->tick();
        EXPECT_TRUE(towers().empty());
        EXPECT_TRUE(isFree({5, 5}));
        EXPECT_EQ(own->_getLimiter()._getCurrentTowersTotal(), 0);
        battle->tick(200);
        EXPECT_EQ(gold(), 1062.5);
        EXPECT_TRUE(towers().empty());
    }
}

// The end of a sale removes one glow from the screen. The glow of a second sale would stay.
TEST_F(TowerOrdersTest, RepeatedSaleOrdersAreShownOnce) {
    struct View : IBattleView {
        void _saleBegun(Entity&) override { ++sales; }
        int sales = 0;
    } view;
    SmallBattle shown({small, big}, 30, &view);
    Entity& tower = shown.tower(*shown.left, "Small", {5, 5});
    for (int i = 0; i < 3; ++i) {
        shown.order<ActionSell>(tower);
        shown.order<ActionSell>(tower);
        shown.tick(10);
    }
    EXPECT_EQ(view.sales, 1);
}

TEST_F(TowerOrdersTest, ATowerBeingSoldDoesNotFireButCanBeDestroyed) {
    small->fire = {weapon<AttackFactoryBasic>(10, 1, 200)};
    Entity& tower = start();
    Entity& foe = battle->unit(*battle->right, "Unit", {6, 5});
    battle->tick(10);
    battle->order<ActionSell>(tower);
    battle->tick(2);
    toggle(tower, 0);
    const int left = hitPoints(foe);
    EXPECT_LT(left, 1000);
    battle->tick(20);
    EXPECT_EQ(hitPoints(foe), left);
    tower._getHurtModule()._destroyUnit();
    const double before = gold();
    battle->tick(200);
    EXPECT_EQ(gold(), before);
    EXPECT_EQ(own->_getLimiter()._getCurrentTowersTotal(), 0);
}

// The weapon of mode 0 does 1 point of damage every 10 ticks, and the weapon of mode 1 does 100. Switching to
// the current mode interrupts nothing.
TEST_F(TowerOrdersTest, OnlyWeaponsOfTheCurrentModeFire) {
    small->fire = {weapon<AttackFactoryBasic>(1, 10, 200), weapon<AttackFactoryBasic>(100, 10, 200, 1)};
    Entity& tower = start();
    Entity& foe = battle->unit(*battle->right, "Unit", {6, 5});
    battle->tick(50);
    int before = hitPoints(foe);
    for (int i = 0; i < 5; ++i) {
        toggle(tower, 0);
        battle->tick(10);
    }
    EXPECT_EQ(before - hitPoints(foe), 5);
    toggle(tower, 1);
    battle->tick(5);
    before = hitPoints(foe);
    battle->tick(50);
    EXPECT_EQ(before - hitPoints(foe), 500);
    EXPECT_EQ(tower._getCurrentFireModeIndex(), 1);
}

// A beam hits at once, then every 30 ticks, and once more after it is switched off.
TEST_F(TowerOrdersTest, SwitchingModesBackAndForthGivesABeamNoExtraHits) {
    small->fire = {weapon<FreeShotFactoryContinual>(1, 10, 200), weapon<AttackFactoryBasic>(1, 200, 200, 1)};
    small->fire[0]->parts.attackFactory->setShotDuration(30);
    Entity& tower = start();
    const Entity& foe = battle->unit(*battle->right, "Unit", {6, 5});
    for (int i = 0; i < 50; ++i) {
        toggle(tower, 0);  // the last order of a tick runs first
        toggle(tower, 1);
        battle->tick(12);
    }
    EXPECT_NEAR(1000 - hitPoints(foe), 600 / 30, 2);
}

// Healing per tick: 1 point in all modes, 10 points in mode 0, 3 points in mode 1.
TEST_F(TowerOrdersTest, OnlyAurasOfTheCurrentModeWork) {
    small->fire = {weapon<AttackFactoryBasic>(1, 10, 200), weapon<AttackFactoryBasic>(1, 10, 200, 1)};
    for (const auto& [mode, healed] : {std::pair(-1, 1), std::pair(0, 10), std::pair(1, 3)}) {
        auto repair = std::make_shared<RepairModuleSettings>();
        repair->minHeal = repair->maxHeal = healed;
        repair->range = std::make_shared<RangeBasic>(0, 100);
        repair->fireMode = mode;
        auto pair = std::make_shared<AnonymousModulePair>();
        pair->settings = repair;
        small->extraModules.push_back(pair);
    }
    Entity& tower = start();
    Entity& patient = battle->tower(*own, "Big", {6, 5});
    battle->tick(2);
    const auto healedIn10Ticks = [&] {
        patient._getHurtModule()._getHealthClass()._setActualHitPoints(1);
        battle->tick(10);
        return hitPoints(patient) - 1;
    };
    EXPECT_EQ(healedIn10Ticks(), 110);
    for (const int mode : {1, 0, 1, 1}) {
        toggle(tower, mode);
        battle->tick(2);
    }
    EXPECT_EQ(healedIn10Ticks(), 40);
}
