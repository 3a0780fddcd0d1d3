/*
 * Tests the orders of a battle by decoding them against a small world with two sides and then
 * looking at what that world holds. The first test only decodes, so it can compare the number of
 * entities before and after the refusals. The other two pass each order through a helper that
 * decodes it, hands the resulting action to the world and ticks once, after which lives or gold
 * are read. In each test the battle comes before the orders, because they refer to its players,
 * factories and entities.
 */
#include "lockstep/orders.h"

#include <gtest/gtest.h>

#include "world/battle_fixture.h"

using namespace qor;

namespace {

// The order is stamped one tick ahead of the world, so that the battle.tick() at the end reaches
// it: in a world at tick 7, it gets tick 8. ASSERT_TRUE only returns from this helper, so the
// calling test goes on after a refused order.
void give(SmallBattle& battle, IOperation& order) {
    order.tick = battle.world->_getCurrentTick() + 1;
    const auto action = order._decode(*battle.world);
    ASSERT_TRUE(action);
    battle.world->_addDispatcherAction(action);
    battle.tick();
}

constexpr GridPoint PORTAL{0, 5}, FINISH{29, 5};  // cells where the left side's units start and finish

// The `true` makes the waypoint claim to be the finish, whatever its cell is. Point and cell agree
// here, because the point is the centre of the cell.
std::shared_ptr<WaypointBasic> finishAt(GridPoint cell) {
    return std::make_shared<WaypointBasic>(
        std::make_shared<WaypointTargetPoint>(SmallBattle::centre(cell), cell), true);
}

}  // namespace

// A modified program can send any order. Invalid orders must not create entities or ids.
TEST(Orders, InvalidOrdersAreRefusedWithoutChangingTheWorld) {
    auto type = towerType("Tower", 100);
    // With a single weapon, 0 is the only mode: switching the tower to 0 is among the valid
    // orders, switching it to 1 among the invalid ones.
    type->fire = {weapon<AttackFactoryBasic>(10, 30, 100)};
    auto locked = towerType("Locked", 100), higherLevel = towerType("Higher", 100);
    locked->gui->lockedInGui = true;
    higherLevel->gui->showInGui = false;
    SmallBattle battle({type, unitType("Unit", 50, 2400), locked, higherLevel});
    battle.tick();
    Player& own = *battle.left;
    const Owner &owner = own._getOwner(), &foe = battle.right->_getOwner();
    const BaseEntityFactory &towers = *own._getEntityFactoryByFactoryName("Tower"),
                            &units = *own._getEntityFactoryByFactoryName("Unit");
    // `unfinished` has the same type as `tower` but is merely made, not placed by battle.tower().
    // That difference alone must make the order to sell it invalid.
    const Entity &tower = battle.tower(own, "Tower", {5, 5}), &unit = battle.unit(own, "Unit", {7, 5}),
                 &unfinished = SmallBattle::made(own, "Tower");
    const Waypoints way{finishAt(PORTAL), finishAt({3, 3}), finishAt(FINISH)};
    // A waypoint's point and cell are given separately, so they can contradict each other: the
    // point (10, 10) doesn't lie in cell (3, 3).
    const auto outsideItsCell = std::make_shared<WaypointBasic>(
        std::make_shared<WaypointTargetPoint>(IntPoint{10, 10}, GridPoint{3, 3}));
    // Eight waypoints and the finish make nine. The path starts at the portal and ends at the
    // finish, so only its length is wrong.
    Waypoints tooMany(8, finishAt(PORTAL));
    tooMany.push_back(finishAt(FINISH));
    // The constructors take existing owners and factories. Ids that must be refused, 2 for the
    // owner and -1 for the factory, can only be put in afterwards.
    auto unitWithoutSide = std::make_shared<OperationProduceUnit>(owner, units, "id");
    unitWithoutSide->ownerTxId = 2;
    auto towerWithoutFactory = std::make_shared<OperationTowerBuild>(owner, GridPoint{0, 0}, towers, "id");
    towerWithoutFactory->factoryTxId = -1;

    // These are the counterpart of the invalid orders and use the same players, factories and
    // towers. If the setup itself were wrong, they would fail too, instead of the refusals passing
    // for the wrong reason.
    const Operations valid{
        std::make_shared<OperationTowerBuild>(owner, GridPoint{0, 0}, towers, "id"),
        std::make_shared<OperationProduceUnit>(owner, units, "id"),
        std::make_shared<OperationProducePause>(0),
        std::make_shared<OperationSellEntity>(tower),
        std::make_shared<OperationTowerToggleMode>(tower, 0, "id"),
        std::make_shared<OperationPortalSend>(owner, 0, UnitAmounts{{"Unit", 1}}, way, "id"),
    };
    // Many entries change one argument of an order in `valid`, so that the refusal can be traced
    // to it: the foe as owner, a unit's factory for a tower, a blank id, or an id of 101
    // characters.
    Operations invalid{
        towerWithoutFactory,
        unitWithoutSide,
        std::make_shared<OperationTowerBuild>(foe, GridPoint{0, 0}, towers, "id"),
        std::make_shared<OperationTowerBuild>(owner, GridPoint{0, 0}, units, "id"),
        std::make_shared<OperationTowerBuild>(owner, GridPoint{0, 0}, towers, " "),
        std::make_shared<OperationTowerBuild>(owner, GridPoint{0, 0}, towers, std::string(101, 'x')),
        std::make_shared<OperationTowerBuild>(owner, GridPoint{0, 0},
                                              *own._getEntityFactoryByFactoryName("Locked"), "id"),
        std::make_shared<OperationTowerBuild>(owner, GridPoint{0, 0},
                                              *own._getEntityFactoryByFactoryName("Higher"), "id"),
        std::make_shared<OperationProduceUnit>(owner, towers, "id"),
        std::make_shared<OperationProduceCancel>(2),
        std::make_shared<OperationSellEntity>(unit),
        std::make_shared<OperationSellEntity>(unfinished),
        std::make_shared<OperationTowerToggleMode>(tower, 1, "id"),
        std::make_shared<OperationBuyUpgrade>(tower, 0, "id"),
        std::make_shared<OperationUpgradePurchase>(RpgUpgradeBacis(), owner),
        std::make_shared<OperationPortalSend>(owner, 1, UnitAmounts{{"Unit", 1}}, way, "id"),
        std::make_shared<OperationPortalSend>(owner, 0, UnitAmounts{{"Tower", 1}}, way, "id"),
    };
    // A waypoint off the map, a point outside its cell, a start away from the portal, a path that doesn't end
    // at the finish, no waypoints, and too many waypoints.
    for (const Waypoints& wrong : {Waypoints{finishAt(PORTAL), finishAt({30, 3}), finishAt(FINISH)},
                                   Waypoints{finishAt(PORTAL), outsideItsCell, finishAt(FINISH)},
                                   Waypoints{finishAt({3, 3}), finishAt(FINISH)},
                                   Waypoints{finishAt(PORTAL), finishAt({3, 3})}, Waypoints{}, tooMany})
        invalid.push_back(
            std::make_shared<OperationPortalSend>(owner, 0, UnitAmounts{{"Unit", 1}}, wrong, "id"));
    for (const auto& operation : valid) {
        operation->tick = 2;
        EXPECT_TRUE(operation->_decode(*battle.world)) << operation->_name();
    }
    // Counted only now, so that whatever the valid orders have added isn't blamed on the invalid
    // ones.
    const size_t entities = battle.world->_getReferencesDictionary().entities().size();
    for (size_t i = 0; i < invalid.size(); ++i)
        EXPECT_FALSE(invalid[i]->_decode(*battle.world)) << i << ": " << invalid[i]->_name();
    EXPECT_EQ(battle.world->_getReferencesDictionary().entities().size(), entities);
    EXPECT_FALSE(battle.world->_getReferencesDictionary()._getAction(2));
}

// All four waypoints of the order claim to be the finish. The first one follows a unit that isn't on the map.
TEST(Orders, UnitsFinishOnlyAtTheirOwnSidesFinish) {
    SmallBattle battle({unitType("Unit", 50, 24000)});
    Player& own = *battle.left;
    const ResourcesContainer& foe = battle.right->_getResources();
    // The container gets the one unit that the order sends. The second unit is never added, which
    // is why a waypoint that follows it has no target on the map.
    own._addUnitToEntityContainer(SmallBattle::made(own, "Unit"));
    Entity& waitingUnit = SmallBattle::made(own, "Unit");
    const auto notOnMap =
        std::make_shared<WaypointBasic>(std::make_shared<WaypointTargetEntity>(waitingUnit));
    OperationPortalSend order(own._getOwner(), 0, {{"Unit", 1}},
                              {notOnMap, finishAt(PORTAL), finishAt({2, 5}), finishAt(FINISH)}, "id");
    give(battle, order);
    // If a claim to be the finish counted anywhere, the unit would take a life near the portal
    // within these 50 ticks. The next 1000 leave it time to reach column 29, where it must cost
    // exactly one life.
    battle.tick(50);
    EXPECT_EQ(foe._lifes(), SmallBattle::LIVES);
    battle.tick(1000);
    EXPECT_EQ(foe._lifes(), SmallBattle::LIVES - 1);
}

TEST(Orders, BothKindsOfUpgradeOrderCostGold) {
    auto small = towerType("Small", 100), big = towerType("Big", 100);
    auto upgrade = std::make_shared<Upgrade>();
    upgrade->upgradeFactoryId = "Big";
    upgrade->gold = 50;
    small->production->upgrades = {upgrade};
    SmallBattle battle({small, big});
    battle.tick();
    Player& own = *battle.left;
    // Each order gets a tower of its own, because the first one replaces the tower it upgrades.
    // Despite its name, `free` costs 50 as well: the gold falls to GOLD - 50 and then to GOLD -
    // 100.
    OperationTowerUpgrade free(battle.tower(own, "Small", {5, 5}), 0, "id");
    OperationBuyUpgrade bought(battle.tower(own, "Small", {7, 5}), 0, "id");
    give(battle, free);
    EXPECT_EQ(own._getResources()._gold(), SmallBattle::GOLD - 50);
    give(battle, bought);
    EXPECT_EQ(own._getResources()._gold(), SmallBattle::GOLD - 100);
}
