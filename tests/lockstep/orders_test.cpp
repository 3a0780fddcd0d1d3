#include "lockstep/orders.h"

#include <gtest/gtest.h>

#include "world/battle_fixture.h"

using namespace qor;

namespace {

void give(SmallBattle& battle, IOperation& order) {
    order.tick = battle.world->_getCurrentTick() + 1;
    const auto action = order._decode(*battle.world);
    ASSERT_TRUE(action);
    battle.world->_addDispatcherAction(action);
    battle.tick();
}

constexpr GridPoint GATE{0, 5}, END{29, 5};  // of the left side's units

std::shared_ptr<WaypointBasic> finishAt(GridPoint cell) {
    return std::make_shared<WaypointBasic>(
        std::make_shared<WaypointTargetPoint>(SmallBattle::centre(cell), cell), true);
}

}  // namespace

// A peer may name anything. What can't be is refused before anything is made or numbered, so that all go on
// alike.
TEST(Orders, WhatCantBeIsRefused) {
    auto type = towerType("Tower", 100);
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
    const Entity &tower = battle.tower(own, "Tower", {5, 5}), &unit = battle.unit(own, "Unit", {7, 5}),
                 &unfinished = SmallBattle::made(own, "Tower");
    const Waypoints way{finishAt(GATE), finishAt({3, 3}), finishAt(END)};
    const auto beside = std::make_shared<WaypointBasic>(
        std::make_shared<WaypointTargetPoint>(IntPoint{10, 10}, GridPoint{3, 3}));
    Waypoints toAndFro(8, finishAt(GATE));
    toAndFro.push_back(finishAt(END));
    auto nobodysUnit = std::make_shared<OperationProduceUnit>(owner, units, "id");
    nobodysUnit->ownerTxId = 2;
    auto noFactory = std::make_shared<OperationTowerBuild>(owner, GridPoint{0, 0}, towers, "id");
    noFactory->factoryTxId = -1;

    const Operations sound{
        std::make_shared<OperationTowerBuild>(owner, GridPoint{0, 0}, towers, "id"),
        std::make_shared<OperationProduceUnit>(owner, units, "id"),
        std::make_shared<OperationProducePause>(0),
        std::make_shared<OperationSellEntity>(tower),
        std::make_shared<OperationTowerToggleMode>(tower, 0, "id"),
        std::make_shared<OperationPortalSend>(owner, 0, UnitAmounts{{"Unit", 1}}, way, "id"),
    };
    Operations impossible{
        noFactory,
        nobodysUnit,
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
    // Off the map, beside its cell, through walls, without an end, without anything, and all too long.
    for (const Waypoints& wrong :
         {Waypoints{finishAt(GATE), finishAt({30, 3}), finishAt(END)},
          Waypoints{finishAt(GATE), beside, finishAt(END)}, Waypoints{finishAt({3, 3}), finishAt(END)},
          Waypoints{finishAt(GATE), finishAt({3, 3})}, Waypoints{}, toAndFro})
        impossible.push_back(
            std::make_shared<OperationPortalSend>(owner, 0, UnitAmounts{{"Unit", 1}}, wrong, "id"));
    for (const auto& operation : sound) {
        operation->tick = 2;
        EXPECT_TRUE(operation->_decode(*battle.world)) << operation->_name();
    }
    const size_t entities = battle.world->_getReferencesDictionary().entities().size();
    for (size_t i = 0; i < impossible.size(); ++i)
        EXPECT_FALSE(impossible[i]->_decode(*battle.world)) << i << ": " << impossible[i]->_name();
    EXPECT_EQ(battle.world->_getReferencesDictionary().entities().size(), entities);
    EXPECT_FALSE(battle.world->_getReferencesDictionary()._getAction(2));
}

// A send says which waypoint is its finish, and what the units follow.
TEST(Orders, UnitsFinishWhereTheirSideDoes) {
    SmallBattle battle({unitType("Unit", 50, 24000)});
    Player& own = *battle.left;
    const ResourcesContainer& foe = battle.right->_getResources();
    own._addUnitToEntityContainer(SmallBattle::made(own, "Unit"));
    Entity& notThere = SmallBattle::made(own, "Unit");
    const auto nowhere = std::make_shared<WaypointBasic>(std::make_shared<WaypointTargetEntity>(notThere));
    OperationPortalSend order(own._getOwner(), 0, {{"Unit", 1}},
                              {nowhere, finishAt(GATE), finishAt({2, 5}), finishAt(END)}, "id");
    give(battle, order);
    battle.tick(50);
    EXPECT_EQ(foe._lifes(), SmallBattle::LIVES);
    battle.tick(1000);
    EXPECT_EQ(foe._lifes(), SmallBattle::LIVES - 1);
}

TEST(Orders, RisesArePaidFor) {
    auto small = towerType("Small", 100), big = towerType("Big", 100);
    auto upgrade = std::make_shared<Upgrade>();
    upgrade->upgradeFactoryId = "Big";
    upgrade->gold = 50;
    small->production->upgrades = {upgrade};
    SmallBattle battle({small, big});
    battle.tick();
    Player& own = *battle.left;
    OperationTowerUpgrade free(battle.tower(own, "Small", {5, 5}), 0, "id");
    OperationBuyUpgrade bought(battle.tower(own, "Small", {7, 5}), 0, "id");
    give(battle, free);
    EXPECT_EQ(own._getResources()._gold(), SmallBattle::GOLD - 50);
    give(battle, bought);
    EXPECT_EQ(own._getResources()._gold(), SmallBattle::GOLD - 100);
}
