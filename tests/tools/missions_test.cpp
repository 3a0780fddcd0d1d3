/*
 * Plays missions in a BattleEngine and checks what their scripts do at given ticks: waves, gifts,
 * building, selling and rebuilding towers, and messages to the tutorial. The missions come from
 * createMission(), from scripts assembled in a test, or from files, some written by
 * MissionFileWriter and some damaged on purpose. A test calls start() first, then runTo() with
 * rising ticks, and looks at the two players in between. Time comes from a manual clock, so
 * nothing waits for real time.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "lockstep/engine.h"
#include "lockstep/orders.h"
#include "world/config/entity_factory.h"
#include "world/opponent/mission_actions.h"
#include "world/opponent/tower_logic.h"

namespace qor {
namespace {

// Writes a mission file value by value, as another program could write it.
class MissionFileWriter {
public:
    MissionFileWriter& record(std::string_view alias, std::initializer_list<int> numbers) {
        raw({0x0A, 0x07});  // marks an object with its own format
        name(alias);
        return ints(numbers);
    }
    MissionFileWriter& ints(std::initializer_list<int> numbers) {
        for (const int number : numbers) out.writeInt(number);
        return *this;
    }
    MissionFileWriter& text(std::string_view text) {
        out.writeText(text);
        return *this;
    }
    // Writes the start of an action with this number of arguments. The first two are the tick and the owner.
    MissionFileWriter& action(std::string_view alias, int tick, int arguments) {
        record("singleplayer.ActionKeeper", {2}).text(alias).ints({tick});
        out.writeBool(true);
        ints({0});
        // `arguments` counts the two placeholders as well, so an action with 4 arguments needs two
        // more values from the caller.
        return list(arguments).value("|placeForTick|").value("|placeForOwner|");
    }
    // The count is written as 2 * count + 1, so 5 arguments give 11. There is one byte of 7 bits
    // for it, so count may be at most 63.
    MissionFileWriter& list(int count) { return raw({0x10, 2 * count + 1, 0, 1}); }
    MissionFileWriter& value(const char* text) {
        raw({0x06});
        return name(text);
    }
    // Two groups of 7 bits, the first with its top bit set because another follows: 5000 = 39 *
    // 128 + 8 becomes 0xA7, 0x08. This holds for 0 to 16383.
    MissionFileWriter& value(int number) { return raw({0x04, 0x80 | number >> 7, number & 0x7F}); }
    MissionFileWriter& cell(int x, int y) {
        return record("com.zarvin.utils.math.element.GridPoint", {x, y});
    }
    MissionFileWriter& null() { return raw({0x01}); }

    amf::Output out;

private:
    MissionFileWriter& raw(std::initializer_list<int> bytes) {
        for (const int byte : bytes) out.writeByte(static_cast<uint8_t>(byte));
        return *this;
    }
    // The length is written as 2 * size + 1, in two bytes if that exceeds 127. An alias of 67
    // characters gives 135, written as 0x81, 0x07. Two bytes suffice up to 8191 characters.
    MissionFileWriter& name(std::string_view text) {
        const int head = static_cast<int>(2 * text.size() + 1);
        if (head > 0x7F) raw({0x80 | head >> 7});
        raw({head & 0x7F});
        out.writeRaw(text.data(), text.size());
        return *this;
    }
};

// Runs a mission on the map "Desert", and collects its messages to the tutorial.
class MissionTest : public testing::Test, public IGuiNotifier {
protected:
    void start(std::optional<Mission> mission) {
        using Setup = BattleEngine::Setup;
        battle = std::make_unique<BattleEngine>(
            Setup{"maps/s_map_02_Desert.mapDef",
                  {{{"Player1", "3", 0, 1000, 15}, "Player1"}, {{"Player2", "1", 1, 1000, 30}, "Player2"}},
                  std::move(mission)},
            std::make_unique<LocalSynchronizationModule>(timers), Dispatcher::SINGLEPLAYER, view, *this);
        // These point into the engine, so another start() makes earlier pointers and references to
        // players, owners and units invalid.
        human = battle->_getPlayers()[0].get();
        computer = battle->_getPlayers()[1].get();
    }
    void runTo(int tick) {
        LogicalWorld& world = battle->_getWorld();
        // A frame need not bring a tick, so the loop watches the tick and limits the frames, to
        // 600 for tick 250. Without the limit, an aborted battle would keep it running for ever. A
        // tick that has already passed fails the check below.
        for (int frames = 0; world._getCurrentTick() < tick && frames < 2 * tick + 100; ++frames) {
            clock.advance(50);
            timers.runDue();
            world._tickWorld();
        }
        EXPECT_EQ(world._getCurrentTick(), tick) << "the battle was aborted";
    }
    void _dispatchAnonymeSignalWithMessage(const AnonymousAnnouncement& said) override {
        announced.push_back(said.owner->_getName() + ":" + said.subject + std::to_string(said.eventType));
    }
    static size_t towers(const Player& player) { return player._getOwner()._getTowers().size(); }

    Clock clock{Clock::manual};
    Timers timers{clock};
    IBattleView view;
    // Declared after timers and view, which it is given, so that it is destroyed before them.
    std::unique_ptr<BattleEngine> battle;
    Player *human = nullptr, *computer = nullptr;
    std::vector<std::string> announced;
};

TEST_F(MissionTest, TutorialIsNotifiedOfUnitsInProduction) {
    start(createMission("testLevel_easy"));
    runTo(100);
    EXPECT_THAT(announced, testing::ElementsAre("Player2:start_tutorial0", "Player1:start_tutorial0"));
    announced.clear();
    const BaseEntityFactory& tank = *human->_getEntityFactoryByFactoryName("Tank");
    const BaseEntityFactory& buggy = *human->_getEntityFactoryByFactoryName("UnitFactoryLightBuggy");
    battle->_getDispatcher()._acceptOperation(OperationProduceUnit(human->_getOwner(), tank, "x"));
    battle->_getDispatcher()._acceptOperation(OperationProduceUnit(human->_getOwner(), buggy, "x"));
    runTo(400);
    EXPECT_THAT(announced, testing::UnorderedElementsAre("Player1:Tank0", "Player1:Tank1",
                                                         "Player1:UnitFactoryLightBuggy0",
                                                         "Player1:UnitFactoryLightBuggy1"));
}

// Towers and waves start at the same time at all game speeds. The units of a wave always follow each other
// after the same number of ticks.
TEST_F(MissionTest, WavesAndTowersStartOnTimeAtBothGameSpeeds) {
    // At 24 instead of 30 frames per second, the same time takes 24 / 30 of the ticks: 5 becomes
    // 4, and 1000 becomes 800.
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
        // Going tick by tick gives each arrival its exact tick. Relative to the start of the wave,
        // the expected ones are 15 apart at both speeds. The loop goes on to 119 to show that no
        // seventh unit follows.
        for (int tick = build + 1; tick < wave + 120; ++tick) {
            const size_t before = owner._getUnits().size();
            runTo(tick);
            if (owner._getUnits().size() > before) arrivals.push_back(tick - wave);
        }
        EXPECT_THAT(arrivals, testing::ElementsAre(16, 31, 46, 61, 76, 91)) << framesPerSecond;
    }
    GameConfig::reset();
}

TEST_F(MissionTest, TowersAreBuiltAndSoldAndAConvoyIsHunted) {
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
    // convoy and hunters refer to the live lists, so each call measures the current positions. The
    // size checks above make index 0 valid.
    const auto distance = [&] {
        const Point a = convoy[0]->_getLogicalPosition(), b = hunters[0]->_getLogicalPosition();
        return std::hypot(a.x - b.x, a.y - b.y);
    };
    EXPECT_GT(distance(), 250);
    runTo(1400);
    EXPECT_LT(distance(), 70) << "it has moved all the time";

    runTo(2700);
    EXPECT_EQ(towers(*computer), 2);
    runTo(3800);
    EXPECT_EQ(towers(*computer), 0);
}

// Units and towers from a mission count against the player's limits, until they are gone.
TEST_F(MissionTest, UnitsAndTowersOfAMissionTakeUpSlots) {
    const GridPoint cell{13, 5};
    // The first script belongs to the computer, the second to the human player. bindAction() fixes
    // an action's own arguments, and its tick stands beside it.
    start(Mission({}, Script{{},
                             {{5, bindAction(giveUnits, "UnitFactoryLightBuggy", 4)},
                              {5, bindAction(placeTower, "TowerFactoryNoMetalLevel1Continual", cell, 0, 0)},
                              {20, bindAction(sellTower, cell, "")}}}));
    const EntityLimiter& limiter = human->_getLimiter();
    runTo(10);
    EXPECT_EQ(human->_getContainer("UnitFactoryLightBuggy")->_count(), 4);
    EXPECT_GE(limiter._getCurrentUnitsTotal(), 4);
    EXPECT_GT(limiter._getCurrentTowersTotal(), 0);
    runTo(1500);
    EXPECT_EQ(towers(*human), 0);
    EXPECT_EQ(limiter._getCurrentTowersTotal(), 0);
}

TEST_F(MissionTest, MissionCanTakeGoldAwayUntilNothingIsLeft) {
    // The computer loses exactly 300, while the human player owns less than 9000 and stops at zero
    // instead of going into debt.
    start(Mission({{}, {{5, bindAction(addResources, -300, 0)}}},
                  Script{{}, {{5, bindAction(addResources, -9000, 0)}}}));
    runTo(4);
    const double before = computer->_getResources()._gold();
    runTo(5);
    EXPECT_EQ(computer->_getResources()._gold(), before - 300);
    EXPECT_EQ(human->_getResources()._gold(), 0);
}

TEST_F(MissionTest, MissionFileOfAnotherProgramCanBePlayed) {
    const std::string actions = "world.actions.", mission = actions + "singleplayer.";
    const std::string change = mission + "upgradeFactory.ActionChangeEntityFactory";
    MissionFileWriter file;
    file.record("singleplayer.ActionInitializerKeeper", {1}).text("anything").ints({2});
    file.record(mission + "ActionInitActionPlaner", {1, 5}).text("Player2");
    file.record("singleplayer.ActionPlanner", {1, 1});
    file.record("singleplayer.Wave", {1, 100}).text("1").ints({1});
    file.record("singleplayer.RouteTemplateOld", {}).ints({1});
    // The wave starts at tick 100 and this unit follows 13 ticks later, so the test expects it at
    // 113 and not yet at 112.
    file.record("singleplayer.WaveItem", {1}).text("Tank").ints({13, 0}).ints({1});
    file.action(change, 0, 5).value("Tank").value(1).value(5000).ints({0});

    // This part names "Player2" as well, but its actions serve the human player.
    file.record(mission + "ActionInitActionHumanPlaner", {1, 2}).text("Player2");
    file.record("singleplayer.ActionPlanner", {1, 0, 5});
    file.action(mission + "ActionGiveUnits", 10, 4).value("Tank").value(3);
    file.action(mission + "ActionAddResourcesToPlayer", 10, 4).value(1000).value(0);
    // list(2) holds the 1 and the complete action that follows, the announcement of "mine". That
    // nested action isn't among the 5 that the head of the planner counts.
    file.action(change, 10, 5).value("TowerFactoryParez").value(8).list(2).value(1);
    file.action(actions + "otherActions.ActionDispatchEventAnnounce", -1, 4).value(1).value("mine");
    file.action(mission + "ActionUseTowerBuild", 20, 6)
        .value("TowerFactoryParez")
        .cell(13, 1)
        .null()
        .value("a");
    // The cell is null, so the name "a" given at building identifies the tower to sell.
    file.action(mission + "ActionUseActionSell", 900, 4).null().value("a");
    start(readMission(file.out.bytes()));

    runTo(112);
    EXPECT_EQ(computer->_getOwner()._getUnits().size(), 0);
    EXPECT_EQ(human->_getContainer("Tank")->_count(), 3);
    EXPECT_GT(human->_getResources()._gold(), 1800);
    runTo(113);
    ASSERT_EQ(computer->_getOwner()._getUnits().size(), 1);
    const Entity& tank = *computer->_getOwner()._getUnits()[0];
    EXPECT_EQ(tank._getHurtModule()._getHealthClass()._getMaxHitPoints(), 5000);
    runTo(899);
    EXPECT_THAT(announced, testing::ElementsAre("Player1:mine1"));
    EXPECT_EQ(towers(*human), 1);
    runTo(2000);
    EXPECT_EQ(towers(*human), 0);
    runTo(6000);
    EXPECT_LT(human->_getResources()._lifes(), 15) << "the tank went from the portal to the base";
}

TEST_F(MissionTest, MissionFromAFileGivesTheSameBattle) {
    for (const char* id : {"testLevel_easy", "pure_test", "CAMP_02_easy"}) {
        const amf::Bytes file = writeMission(createMission(id));
        uint64_t worlds[2];
        for (uint64_t& world : worlds) {
            // In the first pass, &world is the start of the array, and the mission from the code
            // is played. The second pass plays the one read back from the file.
            start(&world == worlds ? createMission(id) : readMission(file));
            runTo(4000);
            world = battle->_getWorld().hash();
        }
        EXPECT_EQ(worlds[0], worlds[1]) << id;
    }
}

TEST_F(MissionTest, DamagedMissionFilesAreRefusedOrPlayable) {
    const char* seconds = std::getenv("QOR_SECONDS");  // by default, the test ends after 300 files
    // Without QOR_SECONDS, `end` is the present and only the count of 300 matters. With 60, the
    // loop goes on after 300 files until 60 seconds of processor time are used up.
    const std::clock_t end = std::clock() + (seconds ? std::atoi(seconds) : 0) * CLOCKS_PER_SEC;
    const amf::Bytes valid = writeMission(createMission("pure_test"));
    // The fixed seed repeats the same damage in each default run, so a failure can be reproduced.
    // A timed run takes its seed from the clock.
    Random random(seconds ? static_cast<uint64_t>(std::clock()) : 1);
    int played = 0;
    for (int files = 0; files < 300 || std::clock() < end; ++files) {
        amf::Bytes file = valid;
        for (int changes = random.between(1, 3); changes > 0; --changes)
            file[random.between(0, static_cast<int>(file.size()) - 1)] = static_cast<uint8_t>(random.next());
        try {
            start(readMission(file));
        } catch (const Error&) {
            continue;
        }
        runTo(350);
        // Stops at the first file that fails, because runTo() only records a failure and doesn't
        // leave the test.
        ASSERT_FALSE(HasFailure());
        ++played;
    }
    // If the reader refused nearly everything, the loop would play too few battles to show
    // anything.
    EXPECT_GT(played, 30);
}

// A destroyed tower is rebuilt, unless its `endTick` has passed.
TEST_F(MissionTest, ComputerRebuildsDestroyedTowers) {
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
    Script script;
    script.towers =
        std::make_shared<TowerLogic>(TowerTemplates{laser({48, 6}, 100, 700), laser({48, 9}, 100, 200)});
    start(Mission(script));
    const Owner& owner = computer->_getOwner();
    // Takes the front tower again and again, because destroying one changes the list and would
    // upset an iteration over it. The loop ends only if a destroyed tower leaves the list at once.
    const auto destroyAll = [&] {
        while (!owner._getTowers().empty()) owner._getTowers().front()->_getHurtModule()._destroyUnit();
    };
    runTo(19);
    EXPECT_EQ(owner._getBuildingTowers().size(), 0);
    runTo(300);
    // The second tower still stands although its endTick of 200 has passed: endTick limits
    // rebuilding, not the life of a tower.
    EXPECT_EQ(owner._getTowers().size(), 2);
    destroyAll();
    // The towers fell at tick 300 and waitTime is 100, so no rebuilding may have begun at 399.
    runTo(399);
    EXPECT_EQ(owner._getBuildingTowers().size(), 0);
    runTo(650);
    ASSERT_EQ(owner._getTowers().size(), 1);
    EXPECT_EQ(owner._getTowers()[0]->_getGridTile()->position, (GridPoint{48, 6}));
    // Destroyed at 650, the tower could return only at 750, past its endTick of 700. So the tick
    // of the rebuilding counts, not that of the destruction.
    destroyAll();
    runTo(1000);
    EXPECT_EQ(owner._getTowers().size() + owner._getBuildingTowers().size(), 0);
}

}  // namespace
}  // namespace qor
