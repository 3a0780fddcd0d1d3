#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "battle/engine.h"
#include "lockstep/orders.h"
#include "world/config/entity_factory.h"
#include "world/opponent/tower_logic.h"

namespace qor {
namespace {

// A mission on the desert, and what its player's screen hears.
class MissionTest : public testing::Test, public IGuiNotifier {
protected:
    void start(std::optional<Mission> mission) {
        using Setup = BattleEngine::Setup;
        battle = std::make_unique<BattleEngine>(
            Setup{"maps/s_map_02_Desert.mapDef",
                  {{{"Player1", "3", 0, 1000, 15}, "Player1"}, {{"Player2", "1", 1, 1000, 30}, "Player2"}},
                  std::move(mission)},
            std::make_unique<LocalSynchronizationModule>(timers), Dispatcher::SINGLEPLAYER, view, *this);
        human = battle->_getPlayers()[0].get();
        computer = battle->_getPlayers()[1].get();
    }
    void runTo(int tick) {
        while (battle->_getWorld()._getCurrentTick() < tick) {
            clock.advance(50);
            timers.frame();
            battle->_getWorld()._tickWorld();
        }
    }
    void _dispatchAnonymeSignalWithMessage(const AnonymousAnnouncement& said) override {
        announced.push_back(said.owner->_getName() + ":" + said.subject + std::to_string(said.eventType));
    }
    static size_t towers(const Player& player) { return player._getOwner()._getTowers().size(); }

    Clock clock{Clock::byHand};
    Timers timers{clock};
    NoBattleView view;
    std::unique_ptr<BattleEngine> battle;
    Player *human = nullptr, *computer = nullptr;
    std::vector<std::string> announced;
};

TEST_F(MissionTest, TheTutorialHearsWhatIsBuilt) {
    start(createMission("testLevel_easy"));
    runTo(100);
    EXPECT_THAT(announced, testing::ElementsAre("Player2:start_tutorial0", "Player1:start_tutorial0"));
    announced.clear();
    const BaseEntityFactory& tank = *human->_getEntityFactoryByFactoryName("Tank");
    const BaseEntityFactory& buggy = *human->_getEntityFactoryByFactoryName("UnitFactoryLightBuggy");
    battle->_getDispatcher()._acceptOperation(OperationProduceUnit(human->_getOwner(), tank, "x"));
    battle->_getDispatcher()._acceptOperation(OperationProduceUnit(human->_getOwner(), buggy, "x"));
    runTo(400);
    EXPECT_THAT(announced, testing::ElementsAre("Player1:Tank0", "Player1:Tank1"));
}

// Starts and builds keep their time at every speed; the units of a wave keep their distance in ticks.
TEST_F(MissionTest, WavesComeInTime) {
    const struct { int framesPerSecond, build, wave; } cases[] = {{30, 5, 1000}, {24, 4, 800}};
    for (const auto& [framesPerSecond, build, wave] : cases) {
        GameConfig::_setFrameRate(framesPerSecond);
        start(createMission("Level_05_easy"));
        const Owner& owner = computer->_getOwner();
        runTo(build - 1);
        EXPECT_EQ(owner._getBuildingTowers().size(), 0);
        runTo(build);
        EXPECT_EQ(owner._getBuildingTowers().size(), 2);
        std::vector<int> arrivals;
        for (int tick = build + 1; tick < wave + 120; ++tick) {
            const size_t before = owner._getUnits().size();
            runTo(tick);
            if (owner._getUnits().size() > before) arrivals.push_back(tick - wave);
        }
        EXPECT_THAT(arrivals, testing::ElementsAre(16, 31, 46, 61, 76, 91)) << framesPerSecond;
    }
    GameConfig::reset();
}

TEST_F(MissionTest, TowersComeAndGoAndAConvoyIsHunted) {
    start(createMission("pure_test"));
    runTo(250);
    EXPECT_EQ(towers(*computer), 8);
    EXPECT_EQ(towers(*human), 2);
    EXPECT_GT(human->_getResources()._gold(), 80000);
    EXPECT_EQ(human->_getContainer("UnitFactoryLightBuggy")->_count(), 10);
    for (const Entity* tower : human->_getOwner()._getTowers())
        EXPECT_EQ(tower->_getCurrentFireModeIndex(), 1);

    runTo(900);
    const auto& convoy = human->_getOwner()._getUnits();
    const auto& hunters = computer->_getOwner()._getUnits();
    ASSERT_EQ(convoy.size(), 1);
    ASSERT_EQ(hunters.size(), 6);
    const auto gap = [&] {
        const Point a = convoy[0]->_getLogicalPosition(), b = hunters[0]->_getLogicalPosition();
        return std::hypot(a.x - b.x, a.y - b.y);
    };
    EXPECT_GT(gap(), 250);
    runTo(1400);
    EXPECT_LT(gap(), 70) << "it has moved all the time";

    runTo(2700);
    EXPECT_EQ(towers(*computer), 2);
    runTo(3800);
    EXPECT_EQ(towers(*computer), 0);
}

// One that falls is built again, unless that would be too late.
TEST_F(MissionTest, TheComputerKeepsItsTowersUp) {
    const auto laser = [](GridPoint cell, int waitTime, int endTick) {
        auto tower = std::make_shared<TowerTemplate>();
        tower->building = std::make_shared<BuildingTemplate>();
        tower->building->tick = 20;
        tower->building->factoryName = "TowerFactoryNoMetalLevel1Continual";
        tower->building->coordinate = cell;
        tower->refreshing = std::make_shared<RefreshingTemplate>();
        tower->refreshing->waitTime = waitTime;
        tower->refreshing->endTick = endTick;
        return tower;
    };
    Mission mission;
    mission.computer.towers =
        std::make_shared<TowerLogic>(TowerTemplates{laser({48, 6}, 100, 700), laser({48, 9}, 100, 200)});
    start(std::move(mission));
    const Owner& owner = computer->_getOwner();
    const auto lose = [&] {
        while (!owner._getTowers().empty()) owner._getTowers().front()->_getHurtModule()._destroyUnit();
    };
    runTo(19);
    EXPECT_EQ(owner._getBuildingTowers().size(), 0);
    runTo(300);
    EXPECT_EQ(owner._getTowers().size(), 2);
    lose();
    runTo(399);
    EXPECT_EQ(owner._getBuildingTowers().size(), 0);
    runTo(650);
    ASSERT_EQ(owner._getTowers().size(), 1);
    EXPECT_EQ(owner._getTowers()[0]->_getGridTile()->position, (GridPoint{48, 6}));
    lose();
    runTo(1000);
    EXPECT_EQ(owner._getTowers().size() + owner._getBuildingTowers().size(), 0);
}

}  // namespace
}  // namespace qor
