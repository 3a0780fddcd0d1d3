/*
 * Runs small battles tick by tick and checks how ordered units and towers are paid for, completed,
 * paused, cancelled and refused. A test passes its types to start, which replaces the battle and
 * the player behind own, so start has to come before the other helpers. Orders from produce, build
 * and change take effect in the next tick, the last one first. Results are then read from the
 * returned action, the player's gold and limiter, and the map. A new production uses one tick to
 * begin and pays from a later one, hence tick counts such as 1 + 10.
 */
#include "world/orders/production.h"

#include <gmock/gmock.h>

#include "battle_fixture.h"

using namespace qor;

namespace {

template <class Type>
std::shared_ptr<Type> priced(std::shared_ptr<Type> type, int gold, int ticks) {
    type->production->requiredGold = gold;
    type->production->duration = ticks;
    return type;
}

// Productions of types with the same itemType exclude each other, so a test that needs two of them
// at once has to move one to another group with this.
template <class Type>
std::shared_ptr<Type> ofAnotherGroup(std::shared_ptr<Type> type) {
    type->gui->itemType = 10;
    return type;
}

class ProductionTest : public testing::Test {
protected:
    void start(std::vector<std::shared_ptr<TowerFactorySettings>> types, int framesPerSecond = 30,
               IGuiNotifier* screen = nullptr) {
        // The old battle is destroyed here, so own must be set again. A test that calls start in a
        // loop gets fresh gold, towers and limits in each round.
        battle = std::make_unique<SmallBattle>(std::move(types), framesPerSecond, nullptr, screen);
        own = battle->left.get();
    }

    std::shared_ptr<ActionUnitProduce> produce(const char* type = "Unit") {
        return battle->order<ActionUnitProduce>(SmallBattle::made(*own, type), "id");
    }
    std::shared_ptr<ActionTowerBuild> build(GridPoint cell, const char* type = "Tower") {
        return battle->order<ActionTowerBuild>(SmallBattle::made(*own, type), cell, "id");
    }
    void change(const std::shared_ptr<ActionAbstractProduction>& production,
                ActionProduceChange::Change what) {
        battle->order<ActionProduceChange>(production, what);
    }

    // Counts from the starting gold, so the result means nothing after _setGold. Tests that set
    // the gold don't use it.
    double spent() const { return SmallBattle::GOLD - own->_getResources()._gold(); }
    int waiting(const char* type = "Unit") const { return own->_getContainer(type)->_count(); }

    std::unique_ptr<SmallBattle> battle;
    Player* own = nullptr;
};

}  // namespace

// 100 gold in 200 ticks is 0.5 per tick. At 24 ticks a second it is 100 gold in 160 ticks: 0.625 per tick.
TEST_F(ProductionTest, ThePriceIsPaidInEqualPartsDuringProduction) {
    const struct {
        int framesPerSecond, ticks;
        // Both rates are exact in binary, so the payments add up without rounding errors and can
        // be compared with EXPECT_EQ: 80 payments of 0.625 are 50.
        double rate;
    } cases[] = {{30, 200, 0.5}, {24, 160, 0.625}};
    for (const auto& [framesPerSecond, ticks, rate] : cases) {
        start({priced(unitType("Unit", 50, 2400), 100, 200)}, framesPerSecond);
        const auto production = produce();
        battle->tick();  // production begins; the payments start in the next tick
        EXPECT_EQ(spent(), 0);
        EXPECT_EQ(own->_getResources()._outcome(), rate);
        battle->tick(ticks / 2);
        EXPECT_EQ(spent(), 50);
        EXPECT_EQ(production->_progress(), 50);
        // With 200 ticks, this ends after 1 + 100 + 99 ticks, when one payment is still due. The
        // unit must not appear before it.
        battle->tick(ticks / 2 - 1);
        EXPECT_EQ(waiting(), 0);
        battle->tick();
        EXPECT_EQ(waiting(), 1);
        battle->tick(10);
        EXPECT_EQ(spent(), 100);
        EXPECT_EQ(own->_getResources()._outcome(), 0);
        EXPECT_EQ(own->_getLimiter()._getCurrentUnitsTotal(), 1);
    }
}

TEST_F(ProductionTest, AFreeUnitIsReadyAtOnce) {
    start({priced(unitType("Unit", 50, 2400), 0, 200)});
    produce();
    // One tick to begin and one to finish. The duration of 200 ticks has no effect if there is no
    // price to pay.
    battle->tick(2);
    EXPECT_EQ(waiting(), 1);
}

// Each of two productions costs 1 gold per tick. They share 10 gold equally. Of another 1.5 gold, the first
// production gets 1 and the second 0.5.
TEST_F(ProductionTest, ProductionWaitsForGold) {
    start({priced(unitType("Unit", 50, 2400), 100, 100),
           ofAnotherGroup(priced(unitType("Other", 50, 2400), 100, 100))});
    own->_getResources()._setGold(10);
    const auto second = produce("Other"), first = produce();  // the last order of a tick runs first
    // Both productions begin in the first tick and then pay 1 gold in each of five ticks, until
    // the 10 gold are used up. In the remaining 24 ticks they wait at 5 percent instead of being
    // cancelled.
    battle->tick(30);
    EXPECT_EQ(own->_getResources()._gold(), 0);
    EXPECT_EQ(first->_progress(), 5);
    EXPECT_EQ(second->_progress(), 5);
    own->_getResources()._setGold(1.5);
    battle->tick(30);
    EXPECT_EQ(own->_getResources()._gold(), 0);
    EXPECT_EQ(first->_progress(), 6);
    EXPECT_EQ(second->_progress(), 5);  // 5.5 is truncated
}

// The player may have only one tower of these two types. This is checked every 5 ticks, and the first payment
// is for 5 ticks.
TEST_F(ProductionTest, ProductionWaitsWhileTheArmyIsFull) {
    auto one = priced(towerType("Tower", 100), 100, 100), other = priced(towerType("Other", 100), 100, 100);
    for (const auto& type : {one, other}) {
        type->production->productionGroup = "both";
        type->production->maxAmount = 1;
    }
    start({one, other});
    Entity& standing = battle->tower(*own, "Other", {3, 3});
    const auto production = build({5, 5});
    battle->tick(1 + 1 + 5);  // the production begins, and checks the limit of towers twice
    EXPECT_EQ(production->_status(), IGuiAction::LIMITED);
    EXPECT_EQ(spent(), 0);
    // Counted from the order, the limit is checked in ticks 2, 7 and 12. The place becomes free
    // after tick 7, so nothing is paid up to tick 11, and tick 12 pays 5 gold at once.
    standing._getHurtModule()._destroyUnit();
    battle->tick(4);
    EXPECT_EQ(spent(), 0);
    battle->tick();
    EXPECT_EQ(production->_status(), IGuiAction::RUNNING);
    EXPECT_EQ(spent(), 5);
    battle->tick(95);
    EXPECT_EQ(spent(), 100);
    EXPECT_EQ(own->_getOwner()._getTowers().size(), 1);
    EXPECT_EQ(own->_getLimiter()._getCurrentTowersTotal(), 1);
}

// The price is 1 gold per tick. The tick in which a pause or cancellation arrives is still paid for.
TEST_F(ProductionTest, APausedProductionCostsNothing) {
    start({priced(unitType("Unit", 50, 2400), 100, 100)});
    const auto production = produce();
    battle->tick(1 + 10);
    change(production, ActionProduceChange::PAUSE);
    // Ten gold are paid before the pause, and the first of these 50 ticks adds the eleventh. The
    // other 49 are free.
    battle->tick(50);
    EXPECT_EQ(production->_status(), IGuiAction::PAUSED);
    EXPECT_EQ(spent(), 11);
    EXPECT_EQ(own->_getResources()._outcome(), 0);
    change(production, ActionProduceChange::RESUME);
    // The tick that resumes the production only registers its cost of 1 gold per tick again.
    // Payment continues one tick later, as after a new order.
    battle->tick();
    EXPECT_EQ(spent(), 11);
    EXPECT_EQ(own->_getResources()._outcome(), 1);
    battle->tick(9);
    EXPECT_EQ(spent(), 20);

    // Resuming without a pause, or in the same tick as the pause, must not start a second production.
    change(production, ActionProduceChange::RESUME);
    change(production, ActionProduceChange::PAUSE);
    change(production, ActionProduceChange::RESUME);
    // A duplicate production would pay twice per tick, which would give 40 gold and an outcome of
    // 2 here.
    battle->tick(10);
    EXPECT_EQ(spent(), 30);
    EXPECT_EQ(own->_getResources()._outcome(), 1);
    battle->tick(70);
    EXPECT_EQ(waiting(), 1);
    change(production, ActionProduceChange::CANCEL);  // the unit is complete already
    battle->tick(2);
    EXPECT_EQ(spent(), 100);
    EXPECT_EQ(waiting(), 1);
    EXPECT_EQ(own->_getLimiter()._getCurrentUnitsTotal(), 1);
}

TEST_F(ProductionTest, CancellingReturnsTheGoldAndFreesTheTile) {
    for (const bool paused : {false, true}) {
        start({priced(towerType("Tower", 100), 100, 100)});
        const auto production = build({5, 5});
        battle->tick(1 + 10);
        EXPECT_FALSE(battle->map->_getMapObjectByPosition({5, 5})._isWalkable());
        if (paused) change(production, ActionProduceChange::PAUSE);
        battle->tick(5);
        change(production, ActionProduceChange::CANCEL);
        battle->tick(10);
        EXPECT_EQ(production->_status(), IGuiAction::CANCELED);
        // The cancellation returns what was paid before: 15 gold for the running production and 11
        // for the paused one. The running one still pays 1 gold in the tick of the cancellation.
        EXPECT_EQ(spent(), paused ? 0 : 1);
        EXPECT_EQ(own->_getResources()._outcome(), 0);
        EXPECT_EQ(own->_getLimiter()._getCurrentTowersTotal(), 0);
        EXPECT_TRUE(own->_getOwner()._getBuildingTowers().empty());
        EXPECT_TRUE(battle->map->_getMapObjectByPosition({5, 5})._isWalkable());
        change(production, ActionProduceChange::RESUME);
        battle->tick(200);
        EXPECT_TRUE(own->_getOwner()._getTowers().empty());
    }
}

// Both orders may have been given before either tower was built.
TEST_F(ProductionTest, OnlyOneTowerIsBuiltOnATile) {
    start({priced(towerType("Tower", 100), 100, 100), ofAnotherGroup(towerType("Mine", 100))});
    // The last order runs first, so early takes the tile before late is checked. The two belong to
    // different groups, so it is the tile that gets late cancelled.
    const auto late = build({5, 5}, "Mine"), early = build({5, 5}), outside = build({40, 5}, "Mine");
    battle->tick(101);
    EXPECT_EQ(late->_status(), IGuiAction::CANCELED);
    EXPECT_EQ(outside->_status(), IGuiAction::CANCELED);
    EXPECT_THAT(own->_getOwner()._getTowers(), testing::ElementsAre(&early->_getEntity()));
    EXPECT_EQ(spent(), 100);
    EXPECT_EQ(own->_getLimiter()._getCurrentTowersTotal(), 1);
    EXPECT_FALSE(battle->map->_getMapObjectByPosition({5, 5})._isWalkable());
}

// Screens check the tile before the order. The simulation checks it again when building begins.
TEST_F(ProductionTest, TowersAreOnlyBuiltOnAllowedTiles) {
    auto tower = priced(towerType("Tower", 100), 100, 100), mine = priced(towerType("Mine", 100), 100, 100);
    tower->production->buildBit = 1;
    mine->production->buildBit = 2;
    start({tower, ofAnotherGroup(mine)});
    const auto tile = [&](GridPoint cell) -> GridTileDefinition& {
        return battle->map->_getMapObjectByPosition(cell);
    };
    // The flags are per side and the left player's comes first, so this tile is closed to own
    // although the opponent could build here.
    tile({3, 3}).build = {false, true};
    tile({4, 3}).buildBit = 2;
    tile({5, 3}).buildBit = 1;
    // A tile with a standing tower is reported as TAKEN even where building is forbidden, so that
    // answer has priority.
    tile({6, 3}).build = {false, false};
    battle->tower(*battle->right, "Tower", {6, 3});
    for (int y = 0; y < 10; ++y)  // a wall with one gap on the opponent's path
        if (y != 7) battle->tower(*own, "Tower", {15, y});

    // The order of the rows matters. A "Tower" under construction would cancel later orders of its
    // group, so the FREE row of "Tower" comes after its refused ones. "Mine" can follow it because
    // it is in another group.
    const struct {
        const char* type;
        GridPoint cell;
        BuildPlace place;
    } cases[] = {{"Tower", {3, 3}, BuildPlace::FORBIDDEN}, {"Tower", {4, 3}, BuildPlace::FORBIDDEN},
                 {"Mine", {5, 3}, BuildPlace::FORBIDDEN},  {"Tower", {30, 3}, BuildPlace::FORBIDDEN},
                 {"Tower", {6, 3}, BuildPlace::TAKEN},     {"Tower", {15, 7}, BuildPlace::BLOCKING},
                 {"Tower", {13, 7}, BuildPlace::FREE},     {"Mine", {4, 3}, BuildPlace::FREE}};
    for (const auto& [type, cell, place] : cases) {
        EXPECT_EQ(battle->world->_checkBuildPlace(*own->_getEntityFactoryByFactoryName(type), cell), place)
            << type << " " << cell._x;
        const auto production = build(cell, type);
        battle->tick();
        EXPECT_EQ(production->_status(),
                  place == BuildPlace::FREE ? IGuiAction::RUNNING : IGuiAction::CANCELED)
            << type << " " << cell._x;
    }
}

// Unfinished towers block the path and can't be damaged, so many of them would be a wall for free.
TEST_F(ProductionTest, OnlyOneTowerOfAGroupIsBuiltAtATime) {
    start({priced(towerType("Tower", 100), 100, 100), towerType("Other", 100),
           ofAnotherGroup(towerType("Mine", 100))});
    // Without gold the first production neither advances nor ends, so it holds its group until it
    // is cancelled.
    own->_getResources()._setGold(0);
    const auto first = build({5, 5});
    battle->tick();
    const auto second = build({5, 6}, "Other"), mine = build({5, 7}, "Mine");
    battle->tick();
    EXPECT_EQ(second->_status(), IGuiAction::CANCELED);
    EXPECT_EQ(mine->_status(), IGuiAction::RUNNING);
    change(first, ActionProduceChange::CANCEL);
    // The cancellation needs a tick of its own. Orders of one tick run from last to first, so a
    // new tower ordered together with it would be checked while the group is still taken.
    battle->tick();
    const auto next = build({5, 6}, "Other");
    battle->tick();
    EXPECT_EQ(next->_status(), IGuiAction::RUNNING);
}

TEST_F(ProductionTest, OnlyOneUnitOfAGroupIsProducedAtATime) {
    start({priced(unitType("Unit", 50, 2400), 100, 100)});
    const auto second = produce(), first = produce();  // the last order of a tick runs first
    battle->tick(102);
    EXPECT_EQ(second->_status(), IGuiAction::CANCELED);
    EXPECT_EQ(waiting(), 1);
    produce();
    battle->tick(102);
    EXPECT_EQ(waiting(), 2);
}

// Both gaps were open when the towers were ordered, but only one of them may be closed.
TEST_F(ProductionTest, TwoTowersOfTheSameTickCannotBlockThePathTogether) {
    start({priced(towerType("Tower", 100), 100, 100), ofAnotherGroup(towerType("Mine", 100))});
    for (int y = 0; y < 10; ++y)
        if (y != 2 && y != 7) battle->tower(*own, "Tower", {15, y});
    // The order given last runs first, so early closes row 7. Its unfinished tower already counts
    // as an obstacle when late is checked, which leaves row 2 as the only way through.
    const auto late = build({15, 2}, "Mine"), early = build({15, 7});
    battle->tick();
    EXPECT_EQ(early->_status(), IGuiAction::RUNNING);
    EXPECT_EQ(late->_status(), IGuiAction::CANCELED);
}

TEST_F(ProductionTest, TheScreenIsNotifiedOfEachStepOfAProduction) {
    struct Screen : IGuiNotifier {
        void note(const char* what, const IGuiAction& about) {
            heard.push_back(about._getTransactionId() + " " + what);
        }
        void _actionFirstRound(const std::shared_ptr<IGuiAction>& action) override {
            note("begins", *action);
        }
        void _actionPaused(const std::shared_ptr<IGuiAction>& action) override { note("is paused", *action); }
        void _actionResumed(const std::shared_ptr<IGuiAction>& action) override {
            note("is resumed", *action);
        }
        void _actionCancelled(const std::shared_ptr<IGuiAction>& action) override {
            note("is cancelled", *action);
        }
        void _actionFinished(const std::shared_ptr<IGuiAction>& action) override { note("is done", *action); }
        void _writeToConsole(const std::string& text, const std::string& reader) override {
            heard.push_back(reader + ": " + text);
        }
        std::vector<std::string> heard;
    } screen;
    auto type = priced(unitType("Unit", 50, 2400), 100, 100);
    auto other = ofAnotherGroup(priced(unitType("Other", 50, 2400), 100, 100));
    // The limit of one lets the second production begin but then makes it wait, which causes the
    // console message. The limit is checked again every 5 ticks, yet the message is expected only
    // once.
    type->production->maxAmount = other->production->maxAmount = 1;
    start({type, other, towerType("Tower", 100)}, 30, &screen);
    const auto first = battle->order<ActionUnitProduce>(SmallBattle::made(*own, "Unit"), "first");
    battle->tick();
    const auto second = battle->order<ActionUnitProduce>(SmallBattle::made(*own, "Other"), "second");
    battle->tick(10);
    change(first, ActionProduceChange::PAUSE);
    battle->tick(10);
    change(first, ActionProduceChange::RESUME);
    // Given last, the cancellation runs first, so it is reported before the resumption.
    change(second, ActionProduceChange::CANCEL);
    battle->tick(200);
    // An order for a refused tile is still reported as begun, and then as cancelled in the same
    // tick.
    build({40, 5});
    battle->tick();
    EXPECT_THAT(screen.heard,
                testing::ElementsAre("first begins", "second begins", "Left: Unit limit reached.",
                                     "first is paused", "second is cancelled", "first is resumed",
                                     "first is done", "id begins", "id is cancelled"));
}
