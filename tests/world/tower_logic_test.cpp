/*
 * Checks the order in which planned towers are handed out for building, and which of their fields
 * survive a deep copy.
 */
#include "world/opponent/tower_logic.h"

#include <gtest/gtest.h>

using namespace qor;

namespace {

// Sets just the two values the sorter tests vary; the other fields keep their defaults.
std::shared_ptr<TowerTemplate> tower(int tick, int priority) {
    auto made = std::make_shared<TowerTemplate>();
    made->building = std::make_shared<BuildingTemplate>();
    made->building->tick = tick;
    made->refreshing = std::make_shared<RefreshingTemplate>();
    made->refreshing->priority = priority;
    return made;
}

}  // namespace

TEST(TowerSorterTest, TowersAreTakenByPriorityOnceTheirTickHasCome) {
    EXPECT_EQ(TowerSorter()._findNextBuildingTick(), 1000);
    // The earliest tick counts here, whatever the priority, and 1000 is the answer without towers.
    EXPECT_EQ(TowerSorter({tower(1000, 0), tower(900, 5)})._findNextBuildingTick(), 900);
    EXPECT_EQ(TowerSorter({tower(500, 0), tower(900, 5)})._findNextBuildingTick(), 500);

    const auto first = tower(100, 0), equal = tower(100, 0), other = tower(50, 5);
    TowerSorter sorter({other, first, equal});
    EXPECT_EQ(sorter._getNextTowerToBuild(250), nullptr);
    // Priority 0 goes before 5, although the other tower has the earlier tick and stands first in
    // the list. Equal towers keep their list order, and each is handed out once.
    EXPECT_EQ(sorter._getNextTowerToBuild(301), first);
    EXPECT_EQ(sorter._getNextTowerToBuild(301), equal);
    EXPECT_EQ(sorter._getNextTowerToBuild(301), other);
    EXPECT_EQ(sorter._getNextTowerToBuild(301), nullptr);
}

TEST(TowerLogicTest, TowerTemplatesAreStoredWithoutPriority) {
    registerTowerLogicAliases();
    const auto sent = tower(7, 3);
    sent->building->factoryName = "Tower";
    sent->building->coordinate = {4, 2};
    sent->refreshing->waitTime = 100;
    sent->refreshing->endTick = 600;
    const auto read = amf::deepCopy(*sent);
    EXPECT_EQ(read->building->tick, 7);
    EXPECT_EQ(read->building->factoryName, "Tower");
    EXPECT_EQ(read->building->coordinate, (GridPoint{4, 2}));
    EXPECT_EQ(read->refreshing->waitTime, 100);
    EXPECT_EQ(read->refreshing->endTick, 600);
    // Priority 3 isn't copied, so the default remains.
    EXPECT_EQ(read->refreshing->priority, 0);
    EXPECT_NE(amf::deepCopy(TowerLogic({sent})), nullptr);
}
