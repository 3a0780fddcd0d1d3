/*
 * Checks rules that concern a whole side of a battle: repeatable simulation, lives, income, entity
 * limits and the battle record. A Siege plays a complete attack in its constructor and keeps one
 * hash per tick, so two runs can be compared tick by tick. The other tests make a small battle and
 * use a player's resources, limiter or counter directly, advancing time only where income depends
 * on it.
 */
#include <gmock/gmock.h>

#include "battle_fixture.h"
#include "world/core/counters.h"
#include "world/orders/production.h"
#include "world/orders/sending.h"

using namespace qor;

namespace {

std::vector<std::shared_ptr<TowerFactorySettings>> types() {
    auto tank = unitType("Tank", 120, 3000);
    tank->production->portalDelay = 20;
    auto gun = towerType("Gun", 200);
    gun->production->duration = 30;
    gun->production->requiredGold = 100;
    gun->fire = {weapon<AttackFactoryBasic>(5, 20, 120)};
    gun->fire[0]->parts.attackFactory->_setMaxDamage(15);
    return {tank, gun};
}

// The left side sends an army to the finish, while the right side builds towers along its path.
struct Siege {
    explicit Siege(bool checksPlaces, int gold = 0) : battle(types()) {
        const GridPoint goal{29, 5};
        for (int i = 0; i < 30; ++i)
            battle.left->_addUnitToEntityContainer(SmallBattle::made(*battle.left, "Tank"));
        const Waypoints waypoints{std::make_shared<WaypointBasic>(
            std::make_shared<WaypointTargetPoint>(SmallBattle::centre(goal), goal), true)};
        battle.order<ActionPortalSend>(battle.left->_getOwner(), 0, UnitAmounts{{"Tank", 30}}, waypoints,
                                       "send");
        battle.right->_getResourceLogic()._addGold(gold);
        BaseEntityFactory& gunType = *battle.right->_getEntityFactoryByFactoryName("Gun");
        // Each siege draws its places from a newly constructed generator. Comparing the hashes of
        // two runs needs the same places in both.
        Random random;
        while (battle.right->_getResources()._lifes() > 0 && hashes.size() < 3000) {
            // The number of hashes is the number of finished ticks, so a tower is ordered after
            // 10, 110, 210 ticks and so on.
            if (hashes.size() % 100 == 10) {
                const GridPoint place{random.between(5, 25), random.between(3, 7)};
                battle.order<ActionTowerBuild>(gunType._createEntity(), place, "build");
            }
            // The checks run before each tick, so a trace that they leave in the battle can show
            // in the hash of that tick or a later one.
            if (checksPlaces)
                for (int x = 1; x < 29; ++x) battle.world->_checkBuildPlace(gunType, {x, 5});
            battle.tick();
            hashes.push_back(battle.world->hash());
        }
    }

    SmallBattle battle;
    std::vector<uint64_t> hashes;
};

}  // namespace

// Only the machine of the player who places a tower checks beforehand whether the tower blocks a path.
TEST(Sides, CheckingBuildPlacesDoesNotChangeTheBattle) {
    const Siege siege(false);
    // Equal hashes mean little if nothing happens, so the battle must have towers, lost tanks and
    // an army that gets through.
    EXPECT_EQ(siege.battle.right->_getResources()._lifes(), 0);
    EXPECT_GT(siege.battle.right->_getOwner()._getTowers().size(), 5u);
    const PlayerCounter& losses = siege.battle.left->_getOwner()._getCounter();
    EXPECT_GT(losses.lost.at("Tank"), 0);

    EXPECT_EQ(Siege(true).hashes, siege.hashes);
    // One more gold at the start has to change the very first hash. This shows that the hash
    // notices small differences.
    EXPECT_NE(Siege(false, 1).hashes[0], siege.hashes[0]);
}

TEST(Sides, APlayerWithoutLivesHasLost) {
    struct Notifier : IGuiNotifier {
        void _playerLost(Player&) override { ++losses; }
        int losses = 0;
    } notifier;
    SmallBattle battle({});
    ResourcesContainer resources(0, 5, 0);
    ResourceLogic logic(resources, notifier, *battle.left);
    // Lives stop at 0 instead of becoming negative: 3 - INT_MAX gives 0. The loss is reported
    // again by a further call without lives, even if that call takes 0.
    for (const auto& [taken, left, losses] : {std::tuple(2, 3, 0), {INT_MAX, 0, 1}, {0, 0, 2}}) {
        logic._removeLifes(taken);
        EXPECT_EQ(resources._lifes(), left);
        EXPECT_EQ(notifier.losses, losses);
    }
}

// 0.5 gold per tick plus 10 percent is 13.2 gold in 24 ticks, or 16.5 at 24 ticks a second.
TEST(Sides, IncomeIsPaidEvery24Ticks) {
    for (const auto& [framesPerSecond, payment] : {std::pair(30, 13.2), std::pair(24, 16.5)}) {
        SmallBattle battle({}, framesPerSecond);
        ResourcesContainer& resources = battle.left->_getResources();
        // 1200 stands for 12 gold in 24 ticks at 30 ticks a second, and 12 * 1.1 is 13.2. At 24
        // ticks a second it is 12 * 30 / 24 = 15, and 15 * 1.1 is 16.5.
        resources._getBonusManager()._setBasicValue(1200);
        resources._getBonusManager()._addBonus(std::make_shared<Bonus>(10, true));
        // The ticks add up to 1, 24, 25 and 49, so the payments fall on ticks 1, 25 and 49.
        for (const auto& [ticks, payments] : {std::pair(1, 1), {23, 1}, {1, 2}, {24, 3}}) {
            battle.tick(ticks);
            EXPECT_DOUBLE_EQ(resources._gold(), SmallBattle::GOLD + payments * payment);
        }
    }
}

TEST(Sides, EntitiesAreLimitedBySlotsAndGroups) {
    auto single = unitType("Single", 1, 1), triple = unitType("Triple", 1, 1), pair = unitType("Pair", 1, 1);
    triple->production->slotsPerEntity = 3;
    pair->production->productionGroup = "pairs";
    pair->production->maxAmount = 2;
    SmallBattle battle({single, triple, pair, towerType("Tower", 1)});
    const auto type = [&](const char* name) -> BaseEntityFactory& {
        return *battle.left->_getEntityFactoryByFactoryName(name);
    };
    EntityLimiter& limiter = battle.left->_getLimiter();
    for (const bool fits : {true, true, false}) {
        EXPECT_EQ(limiter._canBuild(type("Pair")), fits);
        if (fits) limiter._entityAdded(type("Pair"));
    }
    limiter._entityRemoved(type("Pair"));
    EXPECT_TRUE(limiter._canBuild(type("Pair")));

    while (limiter._getCurrentUnitsTotal() < 127) limiter._entityAdded(type("Single"));
    // The slots of the new entity count, not just those in use: 127 + 3 = 130 still fits, but 128
    // + 3 = 131 doesn't, while 128 + 1 does.
    EXPECT_TRUE(limiter._canBuild(type("Triple")));
    limiter._entityAdded(type("Single"));
    EXPECT_FALSE(limiter._canBuild(type("Triple")));
    EXPECT_TRUE(limiter._canBuild(type("Single")));
    for (int i = 0; i < 100; ++i) {
        EXPECT_TRUE(limiter._canBuild(type("Tower")));
        limiter._entityAdded(type("Tower"));
    }
    EXPECT_FALSE(limiter._canBuild(type("Tower")));
}

TEST(Sides, TheBattleRecordCountsEntitiesAndLives) {
    SmallBattle battle({unitType("Tank", 1, 1), towerType("Gun", 1)});
    const Entity& tank = battle.unit(*battle.left, "Tank", {3, 3});
    const Entity& gun = battle.tower(*battle.left, "Gun", {5, 5});
    PlayerCounter& counter = battle.left->_getOwner()._getCounter();
    // The number of living tanks goes 1, 2, 3, 2, 1, 2, 3. The maximum is therefore 3, although 5
    // were built and 2 were lost.
    for (const int change : {1, 1, 1, -1, -1, 1, 1})
        change > 0 ? counter._countBuilt(tank) : counter._countLost(tank);
    counter._countBuilt(gun);
    counter._countDestroyed(gun);
    battle.left->_getResourceLogic()._removeLifes(3);
    const BattleRecordFromCounter record = battleRecord(battle.left->_getOwner());
    EXPECT_EQ(record._maxUnitsCount, 3);
    EXPECT_EQ(record._maxTowersCount, 1);
    EXPECT_EQ(record._unitsCreated, (Amounts{{"Tank", 5}}));
    EXPECT_EQ(record._myUnitsDestroyed, (Amounts{{"Tank", 2}}));
    EXPECT_EQ(record._enemyTowersDestroyed, (Amounts{{"Gun", 1}}));
    EXPECT_EQ(record._livesLost, 3);
}
