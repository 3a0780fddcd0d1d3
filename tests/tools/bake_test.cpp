/*
 * Checks that mistakes in the sources of the balance, the pictures and the maps are reported with
 * the right line and reason. Most tests take a valid source, replace one passage and pass the
 * result through errorFor, which writes it to a file, runs the maker and turns the SourceError
 * into a short text. Each test also includes a harmless change that must give "nothing"; otherwise
 * the errors could come from the source itself. Line numbers are relative to the change, so lines
 * can be added to a source above it without touching the expectations.
 */
#include <gmock/gmock.h>

#include <algorithm>
#include <filesystem>
#include <fstream>

#include "tools/bake/balance.h"
#include "tools/bake/maps.h"
#include "tools/bake/pictures.h"

namespace qor::bake {
namespace {

// A small but complete balance. A key ends at two blanks, so it may contain single ones, as in
// "hit points". The tests replace the first match of a passage, so text inserted further up must
// not contain a passage that is meant for a later section. The Laser has three further prices
// under "next" and four values for hit points and damage, while the Mine has no "next" and a
// single value.
const std::string BALANCE = R"([economy]
gold              900
lives             30
income            0.5
sale              0.75
sale time         0.25
arrival           50 100
income place      10
tower slots       90
unit slots        120

[practice]
gold              800
lives             12

[combat]
aim every         6
turn              12
critical          100

[levels]
experience        0 100 250
two points from   3

[rise]
by itself after   1500 2500 4500
ticks             60
reach             5

[unit Buggy]
title             Buggy
text              Light and fast.
panel             1
icon              Icon_Light_Level3
look              GEntity_Light_Level3
destroyed         EFFECT_EXPLOSTION_5_SMALL Destroy_Buggy
hit points        90
speed             3000
price             64
ticks             110
delay             24
slots             5
reward            8 10

[weapon 0]
kind              rocket
shot              LIGHT_LEVEL_3_SHOT Fire1_Buggy Fire1_Buggy_explosion
damage            6-10
every             24
reach             0-110
flight            8
against           ground
targets           units towers

[tower Laser]
title             Laser
text              Burns.
panel             10
icon              Icon_tower_nometal_level1
ghost             GEntity_tower_nometal_level1_comp
look              GEntity_tower_nometal_level1
destroyed         EFFECT_EXPLOSTION_2 Destroy_LaserTowerLevel1
place             ground
hit points        600 700 800 900
price             200
next              100 150 200
ticks             150
slots             1
reward            50 50

[weapon 0]
kind              beam
shot              laserPernament Fire1_LaserTowerLevel1
damage            4-6 5-8 7-10 9-13
every             8
reach             0-150
against           ground air
text              A steady beam.

[tower Mine]
title             Mine
text              Brings gold.
panel             20
icon              Icon_tower_parez
ghost             Gui_BuildIcon_tower_parez
look              GEntity_tower_parez
destroyed         EFFECT_EXPLOSTION_4 Destroy_Parez
place             income
hit points        400
price             400
ticks             200
slots             1
reward            40 60

[upgrades Laser]
of                Laser
icon              Icon_Upgrade_tower_nometal
1                 1 0 damage +10%
2                 2 1 range +10
3                 3 1 rate -10%
4                 4 1 armour -10%, range +5
5                 5 2 critical +10% Laser, all ranges +10
)";

// Settings, an empty line and 16 rows of 20 tiles. Cells are given as column and row, both counted
// from 0, so "9 4" is the left upper corner of the rock. The way from 0 5 to 19 5 has to lead
// around it.
const std::string MAP = R"(# A field with a rock.
ground sand
income 120
build left 1 5
build right 14 18
base left
base right
portal left 0 5
portal right 19 5
finish left 19 5
finish right 0 5
place EFFECT_ECONOMIC_PLACE 100 100

....................
....................
....................
........$...........
.........##.........
.........##.........
....................
..........R.........
....................
....................
....................
....................
....................
....................
....................
....................
)";

// Writes source files into a folder that is deleted after the test.
class BakeTest : public testing::Test {
protected:
    BakeTest() { std::filesystem::create_directories(m_folder); }
    ~BakeTest() override { std::filesystem::remove_all(m_folder); }

    std::string write(const std::string& name, const std::string& text) const {
        // The stream is closed at the end of this statement, so the maker finds the complete text.
        std::ofstream(m_folder / name) << text;
        return m_folder / name;
    }

    // Replaces `original` in the source by `changed`. Returns the error of `make` as "LINE: REASON", or
    // "nothing". The line is counted from the changed line.
    template <class Make>
    std::string errorFor(std::string source, const std::string& original, const std::string& changed,
                         Make make) const {
        // Finds only the first match. A passage that occurs more than once needs enough text
        // around it to be found in the right place.
        const size_t at = source.find(original);
        EXPECT_NE(at, std::string::npos) << original;
        const long line = 1 + std::count(source.begin(), source.begin() + static_cast<long>(at), '\n');
        source.replace(at, original.size(), changed);
        const std::string file = write("source", source);
        try {
            make(file);
            return "nothing";
        } catch (const SourceError& error) {
            const std::string text = error.what();
            // An error that doesn't begin with the file's name and a colon is returned whole, so
            // it can't match an expectation with a relative line.
            if (text.substr(0, file.size() + 1) != file + ":") return text;
            size_t digits = 0;
            const long named = std::stol(text.substr(file.size() + 1), &digits);
            return std::to_string(named - line) + text.substr(file.size() + 1 + digits);
        }
    }

private:
    // Contains the test's name, so tests that run at the same time don't delete each other's
    // files.
    std::filesystem::path m_folder =
        std::filesystem::path(testing::TempDir()) /
        ("bake_" + std::string(testing::UnitTest::GetInstance()->current_test_info()->name()));
};

}  // namespace

TEST_F(BakeTest, MistakesInTheBalanceAreReportedWithTheirLine) {
    // The number in front is the distance from the changed line. A missing key is reported at the
    // head of its section (-4 for "every"), a duplicate at its second occurrence (1 for "reach").
    // Some limits depend on earlier values: after "10-" the second number must be at least 10, and
    // after 100 the next experience must be at least 101.
    const struct {
        const char *original, *changed, *errorFor;
    } cases[] = {
        {"3000", "fast", "0: 'fast' isn't a number"},
        {"3000", "0", "0: 0 is not between 1 and 20000"},
        {"speed ", "sped ", "-8: [unit Buggy] has no 'speed'"},
        {"every             24", "every             0", "0: 0 is not between 1 and 200"},
        {"every             24", "every             201", "0: 201 is not between 1 and 200"},
        {"every             24", "", "-4: [weapon 0] has no 'every'"},
        {"every             24", "every 24", "0: expected a key, two blanks and a value"},
        {"every             24", "reach             0-1", "1: 'reach' is defined twice"},
        {"damage            6-10", "damage            10-6", "0: 6 is not between 10 and 10000"},
        {"damage            6-10", "damage            6", "0: '6' isn't a range such as 8-10"},
        {"4-6 5-8 7-10 9-13", "4-6 5-8 7-10", "0: value 4 is missing"},
        {"600 700 800 900", "600 700", "0: value 3 is missing"},
        {"kind              rocket", "kind              bow", "0: the kind must be beam, pulse or rocket"},
        {"units towers", "unit towers", "0: only units and towers are allowed here"},
        {"ground air", "ground sky", "0: only ground and air are allowed here"},
        {"place             ground", "place             water", "0: the place must be ground or income"},
        {"0.5", "nan", "0: nan is not between 0 and 100"},
        {"0.75", "1.5", "0: 1.5 is not between 0 and 1"},
        {"unit slots        120", "unit slots        0", "0: 0 is not between 1 and 10000"},
        {"sale time         0.25", "sale time         short", "0: 'short' isn't a number"},
        {"turn              12", "turn              0", "0: 0 is not between 1 and 360"},
        {"critical          100\n", "critical          100\nluck  3\n", "1: unknown key 'luck'"},
        {"lives             12", "lives             0", "0: 0 is not between 1 and 1000"},
        {"gold              800", "gold              800\nhat  red", "1: unknown key 'hat'"},
        {"0 100 250", "0 100 100", "0: 100 is not between 101 and 1000000"},
        {"[unit Buggy]", "[unti Buggy]", "0: unknown kind of section 'unti'"},
        {"[unit Buggy]", "[unit Buggy", "0: the ']' is missing"},
        {"[tower Laser]", "[tower Buggy]", "0: 'Buggy' is defined twice"},
        {"[tower Laser]", "[tower Laser]\nhat  red", "1: unknown key 'hat'"},
        {"[levels]", "[level]", "0: unknown kind of section 'level'"},
        {"[tower Laser]", "[levels]", "0: [levels] is defined twice"},
        {"GEntity_Light_Level3", "GEntity", "0: src/stage/looks has no 'GEntity'"},
        {"LIGHT_LEVEL_3_SHOT", "laserPernament", "0: src/stage/looks has no 'laserPernament'"},
        {"Icon_Light_Level3", "Icon_Light", "0: there is no drawing 'Icon_Light'"},
        {"Icon_Upgrade_tower_nometal", "Icon_tower", "0: there is no drawing 'Icon_tower_level0'"},
        {"Destroy_Buggy", "Destroy", "0: src/sound/sound_names.h has no 'Destroy'"},
        {"Fire1_Buggy Fire1", "Fire Fire1", "0: src/sound/sound_names.h has no 'Fire'"},
        {"of                Laser", "of                Lasr", "0: there is no unit or tower 'Lasr'"},
        {"damage +10%", "damage", "0: 'damage' needs an amount"},
        {"damage +10%", "damage %", "0: an amount is missing"},
        {"damage +10%", "damage more", "0: 'more' isn't a number"},
        {"damage +10%", "luck +10%", "0: unknown effect 'luck'"},
        {"damage +10%", "", "0: the upgrade does nothing"},
        {"damage +10%", "announce", "0: 'announce' needs a message"},
        {"critical +10% Laser", "critical +10%", "0: 'critical' needs a tower"},
        {"all ranges +10", "all ranges", "0: 'all' needs an amount"},
        {"all ranges", "all damage", "0: 'all' must be followed by 'ranges'"},
        {"armour -10%", "armour -60%, armour -40%",
         "0: together with the earlier upgrades, nothing would be left"},
        {"1 0 damage", "21 0 damage", "0: 21 is not between 1 and 20"},
        {"of                Laser", "of                Mine", "2: 'Mine' has no weapon"},
    };
    // Both makers read the same file, and the first one that throws decides which error is seen.
    const auto make = [](const std::string& file) {
        makeBattleConfig({file});
        makeHumanSettings(file);
    };
    // Proves that the source is valid before it is changed, so that each error below comes from
    // its change.
    EXPECT_EQ(errorFor(BALANCE, "Burns.", "Burns!", make), "nothing");
    for (const auto& [original, changed, expectedError] : cases)
        EXPECT_EQ(errorFor(BALANCE, original, changed, make), expectedError) << original << " -> " << changed;
}

TEST_F(BakeTest, TooManyUnitsForTheControlPanelAreReported) {
    const std::string balance = BALANCE;
    // The section of the unit with its weapon and the empty line after it, 25 lines in all.
    const size_t from = balance.find("[unit Buggy]"), to = balance.find("[tower Laser]");
    // Inserts a copy of the unit before [tower Laser] for each of the given places. The original
    // unit stays at place 1, so it counts as well.
    const auto withUnitsAt = [&](const std::vector<const char*>& panels) {
        std::string more;
        for (const char* panel : panels) {
            std::string unit = balance.substr(from, to - from);
            // The 19 characters are the whole passage "panel", 13 blanks and "1"; only the number
            // changes.
            unit.replace(unit.find("panel             1"), 19, "panel             " + std::string(panel));
            // The length of the text so far makes each name unique, because it grows with each
            // copy. Only the name in the head is changed, as it is the first match.
            more += unit.replace(unit.find("Buggy"), 5, "Buggy" + std::to_string(more.size()));
        }
        return errorFor(balance, "[tower Laser]", more + "[tower Laser]",
                        [](const std::string& file) { makeBattleConfig({file}); });
    };
    // With the original at 1 these are five groups of ten, two of them with two units. The towers
    // at 10 and 20 don't take places from the units, or 10 and 11 would not both fit.
    EXPECT_EQ(withUnitsAt({"0", "10", "11", "20", "30", "40"}), "nothing");
    // 0, 1 and 2 would be three units in one group. The second copy starts 25 lines after the
    // first and its "panel" is 3 lines further down, hence 28.
    EXPECT_EQ(withUnitsAt({"0", "2"}), "28: this group of the control panel is full");
    // The original and the copies up to 40 take five groups, so 50 would need a sixth. The line is
    // 4 * 25 + 3 = 103.
    EXPECT_EQ(withUnitsAt({"10", "20", "30", "40", "50"}),
              "103: the control panel has no column left for this");
}

TEST_F(BakeTest, TooManyUpgradesForTheUpgradeCentreAreReported) {
    // The upgrades are the last section of BALANCE, so this takes everything up to the end: 8
    // lines.
    const std::string balance = BALANCE, forTower = balance.substr(balance.find("[upgrades Laser]"));
    std::string forUnit = forTower;
    // Must be the line with "of", since the head also contains "Laser". The head keeps that name
    // until withMore replaces it by a number.
    forUnit.replace(forUnit.find("of                Laser"), 23, "of                Buggy");
    forUnit.replace(forUnit.find("Icon_Upgrade_tower_nometal"), 26, "Icon_Upgrade_unit_Light1");
    const auto withMore = [&](int towers, int units) {
        std::string more;
        // The groups for towers come first, then those for units. The index serves as a name, so
        // no two sections are called the same.
        for (int i = 0; i < towers + units; ++i) {
            std::string group = i < towers ? forTower : forUnit;
            more += group.replace(group.find("Laser"), 5, std::to_string(i));
        }
        return errorFor(balance, forTower, forTower + more,
                        [](const std::string& file) { makeBattleConfig({file}); });
    };
    // With the original group there are 12 for towers and 6 for units, which is the most that
    // fits.
    EXPECT_EQ(withMore(11, 6), "nothing");
    // The seventh group for units is the 18th added one. The original and 17 added groups precede
    // it, so its head is 18 * 8 = 144 lines down.
    EXPECT_EQ(withMore(11, 7), "144: the upgrade centre has no line left for this");
    // The thirteenth group for towers is itself accepted, but then no line is left for the first
    // group for units, which starts at 13 * 8 = 104.
    EXPECT_EQ(withMore(12, 6), "104: the upgrade centre has no line left for this");
}

// A second file can change the sections of the first.
TEST_F(BakeTest, MistakesInAFileOfChangesAreReported) {
    const std::string first = write("first", BALANCE);
    // `first` is unchanged and valid, so the errors come from the second file, to which the line
    // numbers refer.
    const auto make = [&](const std::string& file) { makeBattleConfig({first, file}); };
    const std::string changes = "[unit Buggy]\nprice  70\n";
    EXPECT_EQ(errorFor(changes, "70", "71", make), "nothing");
    EXPECT_EQ(errorFor(changes, "70", "much", make), "0: 'much' isn't a number");
    EXPECT_EQ(errorFor(changes, "price", "prise", make), "0: unknown key 'prise'");
    EXPECT_EQ(errorFor(changes, "[unit Buggy]", "[unit Bugy]", make), "0: there is no [unit Bugy] to change");
    EXPECT_EQ(errorFor(changes, "[unit Buggy]", "[weapon 0]", make), "0: [weapon 0] can't be changed here");
    EXPECT_EQ(errorFor(changes, "[unit Buggy]", "[practice]", make), "0: [practice] can't be changed here");
    // The price was 64 in the first file. Besides the errors, this checks that a change takes
    // effect and that a section of changes needs only the keys it replaces.
    EXPECT_EQ(makeBattleConfig({first, write("second", changes)})->settings[0]->production->requiredGold, 70);
}

TEST_F(BakeTest, MistakesInTheListOfPicturesAreReported) {
    const std::string list = "# Explosions\nBang  drawing  Effect_Explostion_2\n";
    EXPECT_EQ(errorFor(list, "Bang", "Boom", makePictures), "nothing");
    EXPECT_EQ(errorFor(list, "_2", "_99", makePictures), "0: there is no drawing 'Effect_Explostion_99'");
    EXPECT_EQ(errorFor(list, "drawing", "coloured", makePictures), "0: unknown kind of picture 'coloured'");
    // "colored" is a known kind, unlike "coloured" above, but it needs a value more than
    // "drawing".
    EXPECT_EQ(errorFor(list, "drawing", "colored", makePictures), "0: value 4 is missing");
}

TEST_F(BakeTest, MistakesInMapsAreReportedWithTheirLine) {
    const struct {
        const char *original, *changed, *errorFor;
    } cases[] = {
        {"income 120", "incom 120", "0: unknown setting 'incom'"},
        {"income 120", "income much", "0: 'much' isn't a number"},
        {"build left 1 5", "build top 1 5", "0: expected left or right"},
        {"build left 1 5", "build left 1", "0: value 4 is missing"},
        {"build left 1 5", "build left 5 1", "0: 1 is not between 5 and 999"},
        {"income 120", "place MAP_SEPARATR 350 0", "0: src/stage/looks has no 'MAP_SEPARATR'"},
        {"portal left 0 5", "portal left 0 16", "0: 16 is not between 0 and 15"},
        {"portal left 0 5", "portal left 20 5", "0: this cell is outside the map"},
        {"finish left 19 5", "finish left 20 5", "0: this cell is outside the map"},
        {"portal left 0 5", "portal left 9 4", "0: there is no path from here to the finish"},
        {"portal left 0 5\n", "", "20: each side needs a portal and a finish"},
        {"........$...........", "........$..........", "0: this row has a different length"},
        {"........$...........", "........?...........", "0: a tile can't be '?'"},
        {"........$...........\n", "", "12: a map has 16 rows"},
    };
    const auto make = [](const std::string& file) { makeMap(file); };
    EXPECT_EQ(errorFor(MAP, "income 120", "income 100", make), "nothing");
    // A wall with a gap of one cell, in the sixth row.
    std::string wall;
    // Column 9 is blocked in each row but the one with index 5, where the left portal and finish
    // are.
    for (int row = 0; row < 16; ++row) wall += row == 5 ? "....................\n" : ".........#..........\n";
    // Everything after the empty line, which is the 16 rows without the settings.
    const std::string grid = MAP.substr(MAP.find("\n\n") + 2);
    // There is a path, but it is too narrow. The passage starts at the first row, so 5 is the
    // sixth row, the one with the gap.
    EXPECT_EQ(errorFor(MAP, grid, wall, make), "5: the only path is one cell wide here");
    for (const auto& [original, changed, expectedError] : cases)
        EXPECT_EQ(errorFor(MAP, original, changed, make), expectedError) << original << " -> " << changed;
}

}  // namespace qor::bake
