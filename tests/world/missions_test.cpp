/*
 * Checks the built-in missions by the units they send and by the bytes they turn into, and the
 * mission language by the waves, actions and errors it gives. The first tests build a Mission from
 * its id or from a Script, then count its units or write, read and write it again. The language
 * tests hand rows of text to makeWaves or makeActions instead. The frame rate outlives a test, so
 * those that change it reset it before they compare.
 */
#include <gmock/gmock.h>

#include <map>

#include "base/config.h"
#include "base/errors.h"
#include "world/opponent/action_planner.h"
#include "world/opponent/mission_actions.h"
#include "world/opponent/mission_language.h"

namespace qor {
namespace {

// Typing errors in the tables of a mission change these totals.
TEST(MissionsTest, EveryMissionSendsTheExpectedUnits) {
    // Counted by factory name, so that a unit given to the wrong factory shows even if the total
    // is right.
    const struct {
        const char* id;
        size_t waves, actions;
        std::map<std::string, int> units;
    } cases[] = {
        {"Level_01_normal",
         20,
         2,
         {{"UnitFactoryLightLevel1", 124},
          {"UnitFactoryLightBuggy", 81},
          {"Tank", 46},
          {"UnitFactoryHeavyLevel1", 18}}},
        {"Level_01_easy",
         20,
         2,
         {{"UnitFactoryLightLevel1", 92},
          {"UnitFactoryLightBuggy", 60},
          {"Tank", 27},
          {"UnitFactoryHeavyLevel1", 14}}},
        {"Level_03_normal",
         21,
         2,
         {{"UnitFactoryLightLevel1", 100},
          {"UnitFactoryLightBuggy", 43},
          {"Tank", 55},
          {"UnitFactoryHeavyLevel1", 19},
          {"UnitFactoryAirLevel1", 66},
          {"UnitFactoryAirLevel2", 15}}},
        {"Level_03_easy",
         21,
         2,
         {{"UnitFactoryLightLevel1", 63},
          {"UnitFactoryLightBuggy", 37},
          {"Tank", 43},
          {"UnitFactoryHeavyLevel1", 15},
          {"UnitFactoryAirLevel1", 38},
          {"UnitFactoryAirLevel2", 13}}},
        {"CAMP_02_easy",
         22,
         3,
         {{"UnitFactoryLightLevel1", 114},
          {"UnitFactoryLightBuggy", 36},
          {"Tank", 10},
          {"UnitFactoryHeavyLevel1", 32}}},
    };
    for (const auto& expected : cases) {
        const Mission mission = createMission(expected.id);
        const Script& computer = mission.sides.at(0)->_getScript();
        EXPECT_EQ(computer.waves.size(), expected.waves) << expected.id;
        EXPECT_EQ(computer.actions.size(), expected.actions) << expected.id;
        std::map<std::string, int> units;
        for (const Wave& wave : computer.waves)
            for (const WaveItem& item : wave.items) ++units[item.factoryName];
        // Maps are compared whole, so a factory that isn't listed above fails as well.
        EXPECT_EQ(units, expected.units) << expected.id;
    }
    // Totals over all sides. An unknown id must give a mission without units, not an exception.
    const std::pair<const char*, size_t> totals[] = {{"Level_02_easy", 373},   {"Level_02_normal", 470},
                                                     {"Level_04_normal", 376}, {"Level_04_easy", 337},
                                                     {"Level_05_easy", 529},   {"Level_unknown", 0}};
    for (const auto& [id, total] : totals) {
        size_t units = 0;
        for (const auto& side : createMission(id).sides)
            for (const Wave& wave : side->_getScript().waves) units += wave.items.size();
        EXPECT_EQ(units, total) << id;
    }
}

TEST(MissionsTest, MissionsStayTheSameWhenWrittenAndRead) {
    for (const char* level : {"Level_01_", "Level_02_", "Level_03_", "Level_04_", "Level_05_"})
        for (const char* difficulty : {"easy", "normal"}) {
            // Whatever reading drops or alters makes the second file differ from the first.
            const amf::Bytes file = writeMission(createMission(std::string(level) + difficulty));
            EXPECT_EQ(writeMission(readMission(file)), file) << level << difficulty;
        }
}

// The names of stored classes must be registered even if no other file has been read before.
TEST(MissionsTest, ArmourIsReadEvenInTheFirstFileOfAProgram) {
    const auto armour = bindAction(addArmor, "Tank", {Bonus(-20, true)});
    amf::aliases().reset();
    const amf::Bytes file = writeMission(Mission({{}, {{10, armour}}}));
    // Writing may have registered the names, so they are cleared again before reading.
    amf::aliases().reset();
    EXPECT_EQ(writeMission(readMission(file)), file);
}

// Mission files count 30 ticks a second. Reading converts ticks to the battle's speed, except the distance
// between the units of a wave.
TEST(MissionsTest, TicksOfFilesAreConvertedToTheBattlesSpeed) {
    const amf::Bytes file = writeMission(createMission("Level_01_easy"));
    GameConfig::_setFrameRate(24);
    const Mission mission = readMission(file);
    GameConfig::reset();
    const Script& script = mission.sides.at(0)->_getScript();
    // 24 / 30 is 0.8, so 50 ticks become 40 and 800 become 640. The offset of 13 stays.
    EXPECT_EQ(script.actions[0].tick, 40);
    EXPECT_EQ(script.waves[0].start, 640);
    EXPECT_EQ(script.waves[0].items[0].offset, 13);
}

TEST(MissionsTest, InvalidTicksLanesAndActionsAreRefused) {
    // Gives a wave with one Tank and a single lane, number 0. Each case that uses it has one bad
    // value, so the message must come from that value.
    const auto wave = [](int start, int offset, int lane, int actionTick) {
        return Script{
            {{"1", start, {{"way1", {}}}, {{"Tank", offset, lane}}, {{actionTick, showMessage("")}}}}, {}};
    };
    const std::pair<Script, const char*> cases[] = {
        {wave(1, 1, 0, 0), "wave 1: tick 1 isn't"},
        {wave(9, -1, 0, 0), "a unit of wave 1: tick -1 isn't"},
        {wave(9, 1, 1, 0), "a unit of wave 1 has no lane"},
        {wave(9, 1, 0, -1), "ActionNotifyAboutChange: tick -1 isn't"},
        {{{}, {{1, showMessage("")}}}, "ActionNotifyAboutChange: tick 1 isn't"},
    };
    // The smallest values that pass: a wave can start at tick 2 but not at 1, while offsets and
    // the ticks of its actions can be 0.
    EXPECT_NO_THROW(Mission(wave(2, 0, 0, 0)));
    for (const auto& [script, reason] : cases) {
        try {
            const Mission mission(script);
            // Reached only if the mission was accepted. Exceptions of another type aren't caught
            // here and fail the test too.
            ADD_FAILURE() << reason;
        } catch (const DataError& error) {
            EXPECT_THAT(error.what(), testing::HasSubstr(reason));
        }
    }
    EXPECT_THROW(actionTemplateByName("world.actions.Unknown", {}), DataError);
    EXPECT_NO_THROW(actionTemplateByName("world.actions.otherActions.ActionBonusFromKills",
                                         {"|placeForTick|", "|placeForOwner|", 100}));
    EXPECT_THROW(bindAction(changeFireRate, "Tank", 0), DataError);
}

TEST(MissionLanguageTest, NumbersCanDependOnTheDifficulty) {
    // 2/1 means 2 units on normal and 1 on easy, here in each of the lanes 0 and 1.
    const std::vector<WaveRow> rows = {{"7", 800, "1,1 14,2; side: 3,4",
                                        "Zabak 2/1 (1, 12) 0 1; Tank 1 (30, 24) 1", "search 3 all; end 10"}};
    // makeWaves converts ticks itself, so the rate is set before the call.
    GameConfig::_setFrameRate(24);
    const std::vector<Wave> normal = makeWaves(rows, NORMAL), easy = makeWaves(rows, EASY);
    GameConfig::reset();
    ASSERT_EQ(normal.size(), 1u);
    EXPECT_EQ(normal[0].start, 640);  // 800 * 0.8
    EXPECT_EQ(normal[0].lanes[0].name, "way1");
    EXPECT_EQ(normal[0].lanes[1].name, "side");
    EXPECT_EQ(normal[0].lanes[0].points[1].cell, (GridPoint{14, 2}));
    std::vector<int> offsets;
    // Packs offset and lane into one number: 251 is offset 25 in lane 1. (1, 12) puts the units at
    // 1 + 12 = 13 and 13 + 12 = 25, and (30, 24) puts the Tank at 54. Offsets aren't converted to
    // 24 ticks a second.
    for (const WaveItem& item : normal[0].items) offsets.push_back(item.offset * 10 + item.lane);
    EXPECT_EQ(offsets, (std::vector<int>{130, 250, 131, 251, 541}));
    EXPECT_EQ(easy[0].items.size(), 3u);
    // The search makes one action for each of the two lanes, followed by `end 10`, whose tick
    // becomes 10 * 0.8 = 8.
    ASSERT_EQ(normal[0].actions.size(), 4u);  // the last action announces the wave
    EXPECT_EQ(normal[0].actions[2].tick, 8);
}

TEST(MissionLanguageTest, ActionsRunAtTheTickOfTheWaveOrTheirOwn) {
    const std::vector<Wave> waves = makeWaves(
        {{"1", 800, "1,1", "", "Tank 90; build Laser 5,5; @59 Tank 100; @300 build Laser 6,5 7,5"}}, NORMAL);
    std::vector<int> ticks;
    for (const MissionAction& action : waves[0].actions) ticks.push_back(action.tick);
    // Tank 90 runs at 0, the first build at 5 and Tank 100 at its own 59. The last text names two
    // cells, so it makes two actions at 300. The final 0 is the announcement of the wave.
    EXPECT_EQ(ticks, (std::vector<int>{0, 5, 59, 300, 300, 0}));
}

TEST(MissionLanguageTest, ErrorMessagesNameTheMistake) {
    // The remaining text is what follows the point where parsing stopped: in wave 3 the first 1
    // has been read and a comma is expected, which leaves '1'. A number out of range is reported
    // without it.
    const std::pair<WaveRow, const char*> cases[] = {
        {{"1", 0, "1,1", "Dragon 1 (1, 12) 0", ""},
         "wave 1: unknown name 'Dragon'; use the name of a factory or one of AntiAir Buggy Fractor "
         "Kamikadze Laser Parez ParezSlow Raptor Rocket Tank Zabak (remaining text: '1 (1, 12) 0')"},
        {{"2", 0, "1,1", "Tank 1 (1, 12) 1", ""},
         "wave 2: there is no lane with this number (remaining text: '')"},
        {{"3", 0, "1 1", "", ""}, "wave 3: ',' is missing (remaining text: '1')"},
        {{"4", 0, "1,1", "", "build Laser"}, "wave 4: a number is missing (remaining text: '')"},
        {{"5", 0, "1,1", "", "search 3 wya1; Tank 90"},
         "wave 5: there is no lane 'wya1' (remaining text: '; Tank 90')"},
        {{"6", 0, "1,1", "", "search 3 any"}, "wave 6: there is no lane 'any' (remaining text: '')"},
        {{"9", 0, "1,1", "", "Tank 0"}, "wave 9: 0 isn't between 1 and 1000000"},
        {{"7", 0, "1,1; 2,2", "", "random way1: way2 way3"},
         "wave 7: there is no lane 'way3' (remaining text: '')"},
    };
    // Compares the whole message, so a change of wording has to be made here too.
    const auto expect = [](const std::string& message, const auto& make) {
        try {
            make();
            ADD_FAILURE() << message;
        } catch (const ArgumentError& error) {
            EXPECT_EQ(error.what(), message);
        }
    };
    for (const auto& each : cases) expect(each.second, [&] { makeWaves({each.first}, EASY); });
    // Actions outside of waves can't use lanes.
    expect("tick 30: the lanes to search are missing (remaining text: '')", [] {
        makeActions({{30, "search 3 all"}}, EASY);
    });
}

}  // namespace
}  // namespace qor
