#include "world/orders/sending.h"

#include <gmock/gmock.h>

#include <map>

#include "battle_fixture.h"

using namespace qor;

namespace {

class SendingTest : public testing::Test {
protected:
    SendingTest() {
        std::vector<std::shared_ptr<TowerFactorySettings>> types;
        for (const auto& [name, speed] : {std::pair("Slow", 1200), {"Fast", 3600}, {"Middle", 2400}}) {
            types.push_back(unitType(name, 50, speed));
            types.back()->production->portalDelay = 10;
        }
        battle = std::make_unique<SmallBattle>(std::move(types));
    }

    void wait(const char* type, int count) {
        while (count-- > 0) battle->left->_addUnitToEntityContainer(SmallBattle::made(*battle->left, type));
    }
    void send(const UnitAmounts& units) {
        const GridPoint goal = battle->finishOf(*battle->left);
        const Waypoints waypoints{std::make_shared<WaypointBasic>(
            std::make_shared<WaypointTargetPoint>(SmallBattle::centre(goal), goal), true)};
        battle->order<ActionPortalSend>(battle->left->_getOwner(), 0, units, waypoints, "id");
    }
    // Runs the battle and returns the types of the units that enter the map. The key is the number of ticks
    // from now.
    std::multimap<int, std::string> arrivals(int ticks) {
        std::multimap<int, std::string> seen;
        const auto& units = battle->left->_getOwner()._getUnits();
        for (int tick = 0; tick < ticks; ++tick) {
            const size_t before = units.size();
            battle->tick();
            for (size_t i = before; i < units.size(); ++i)
                seen.emplace(tick, units[i]->_getParentFactory()._getFactoryName());
        }
        return seen;
    }

    std::unique_ptr<SmallBattle> battle;
};

}  // namespace

// Units leave the base 10 ticks apart, even if they belong to different orders.
TEST_F(SendingTest, TheFastestUnitsLeaveFirstAndGroupsWaitForEachOther) {
    for (const char* type : {"Slow", "Fast", "Middle"}) wait(type, 2);
    send({{"Slow", 1}, {"Fast", 1}, {"Middle", 1}});
    EXPECT_EQ(battle->left->_getContainer("Fast")->_count(), 1);
    EXPECT_EQ(battle->left->_getOwner()._getPrereleaseUnits().size(), 3);
    auto seen = arrivals(5);
    EXPECT_THAT(seen, testing::ElementsAre(testing::Pair(0, "Fast")));
    send({{"Slow", 1}, {"Fast", 1}, {"Middle", 0}});
    seen = arrivals(50);
    EXPECT_THAT(seen, testing::ElementsAre(testing::Pair(5, "Middle"), testing::Pair(15, "Slow"),
                                           testing::Pair(25, "Fast"), testing::Pair(35, "Slow")));
    EXPECT_TRUE(battle->left->_getOwner()._getPrereleaseUnits().empty());
    EXPECT_EQ(battle->left->_getContainer("Middle")->_count(), 1);
}

TEST_F(SendingTest, APortalIsFreeAsSoonAsTheLastUnitHasLeft) {
    wait("Fast", 3);
    for (int i = 0; i < 3; ++i) {
        send({{"Fast", 1}});
        battle->tick();
    }
    EXPECT_EQ(battle->left->_getOwner()._getUnits().size(), 3);
}

TEST_F(SendingTest, AnOrderForTooManyUnitsSendsThoseInTheBase) {
    wait("Slow", 1);
    send({{"Slow", 5}});
    send({{"Fast", 3}});  // no "Fast" unit is in the base, so the next group isn't delayed
    wait("Fast", 1);
    send({{"Fast", 1}});
    const auto seen = arrivals(40);
    EXPECT_THAT(seen, testing::ElementsAre(testing::Pair(0, "Slow"), testing::Pair(10, "Fast")));
    const Entity& slow = *battle->left->_getOwner()._getUnits()[0];
    // 39 steps of half a pixel, starting in the tick after the unit entered the map.
    EXPECT_NEAR(slow._getLogicalPosition().x - SmallBattle::centre({0, 5})._x, 39 * 0.5, 1);
}
