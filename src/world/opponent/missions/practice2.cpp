/*
 * Builds a mission of 39 waves. Waves 5, 10 and so on up to 35 are written out in SINGLE_WAVES,
 * and practice2() generates the other 32 as texts, four for each entry of GROUPS. makeWaves() then
 * parses both kinds together. The generated rows are appended after the fixed ones, so the rows
 * aren't in the order of their start ticks.
 */
#include <fmt/format.h>

#include "world/opponent/missions/missions.h"

namespace qor {
namespace {

// Every fifth wave. The waves between them are made from GROUPS.
const std::vector<WaveRow> SINGLE_WAVES = {
    {"5", 3000, "44,1; 44,4", "Buggy 4/3 (1, 24) 0 1", "search 3 all"},
    {"10", 6000, "44,1; 44,4", "Buggy 8/4 (1, 24) 0 1", "search 3 all by type distance; Buggy 120/100"},
    {"15", 9000, "44,0; 44,2; 44,4", "Tank 3/2 (1, 72) 0; Tank 4/3 (1, 36) 1; Tank 3/2 (1, 72) 2",
     "search 3 all by type distance"},
    {"20", 12600, "44,1; 44,5; 44,9", "Fractor 2/1 (1, 100) 0; Fractor 2 (1, 100) 1; Fractor 2/1 (1, 100) 2",
     "search 6/5 all; Fractor 4400"},
    {"25", 16400, "44,0; 44,2; 44,4; 44,7; 44,8; 44,9",
     "Tank 2 (1, 36) 0; Tank 3 (1, 36) 1; Tank 2 (1, 36) 2; "
     "Buggy 3/2 (120, 24) 3; Buggy 3 (120, 24) 4; Buggy 3/2 (120, 24) 5",
     "search 5 all; Tank 500; Buggy 300"},
    {"30", 20000, "44,0 30,1 13,2; 44,2 24,6; 44,4 12,13", "Tank 1 (1, 36) 0 1 2", "search 3 all; Tank 4000"},
    {"35", 23600, "44,0 30,1 13,2; 44,2 24,6; 44,4 12,13", "Tank 1 (1, 36) 0 1 2", ""},
};

// Wave i of a group starts at start + 600 * i. The first group starts its waves at 600, 1200, 1800
// and 2400, which leaves 3000 for wave 5.
const struct {
    int firstWave;
    int start;
    int strength[2], count[2];  // indexed by Difficulty
} GROUPS[] = {
    {1, 600, {50, 40}, {5, 3}},      {6, 3600, {90, 60}, {5, 4}},     {11, 6600, {140, 80}, {5, 4}},
    {16, 10200, {180, 100}, {5, 4}}, {21, 14000, {220, 120}, {5, 4}}, {26, 17600, {280, 140}, {5, 4}},
    {31, 21200, {320, 160}, {5, 4}}, {36, 24900, {380, 180}, {5, 5}},
};

constexpr int SPACING = 600;
constexpr int LAST_WAVE = 39;
constexpr const char* LANES =
    "44,11 24,8 13,2; 44,12 24,9 17,5; 44,13 24,10 17,9; 44,14 24,11 17,14 12,13; 44,10";
// Lane numbers for the four waves of a group, counted from 0: "1" is the lane way2. Lane 4 is left
// to the Fractor of the fourth wave.
constexpr const char* LANES_IN_USE[] = {"1", "1 2", "0 1 2", "0 1 2 3"};

}  // namespace

Mission practice2(Difficulty difficulty) {
    std::vector<WaveRow> rows = SINGLE_WAVES;
    for (const auto& group : GROUPS) {
        const int strength = group.strength[difficulty], count = group.count[difficulty];
        for (int i = 0; i < 4; ++i) {
            const int wave = group.firstWave + i;
            std::string units = fmt::format("Zabak {} (1, 12) {}", count, LANES_IN_USE[i]);
            std::string actions;
            if (i == 3) {
                // With a count of 5, this gives "Fractor 1 (60, 48) 4": the Zabaks leave at ticks
                // 13 to 61 and the Fractor at 60 + 48 = 108.
                units += fmt::format("; Fractor 1 ({}, 48) 4", 12 * count);
                // On normal difficulty, the last wave goes to the finish without visiting towers.
                if (wave != LAST_WAVE || difficulty == EASY) actions += "search 3 way1 way2 way3 way4; ";
                // A count of 5 gives "end 62". This tick is in 1/30 s, while those in `units` are
                // ticks of the simulation.
                if (wave == LAST_WAVE) actions += fmt::format("end {}; ", 12 * count + 2);
            }
            // Comes last and without a final ";", so each optional action before it has to end
            // with "; ".
            actions += fmt::format("Zabak {}; Fractor {}", strength, 30 * strength);
            rows.push_back({std::to_string(wave), group.start + SPACING * i, LANES, units, actions});
        }
    }
    // The warning comes 500 ticks before wave 4, which starts at 2400 and brings the first
    // Fractor.
    return {{makeWaves(rows, difficulty),
             makeActions({{50, "say Objective: Defend your base, survive 39 waves."},
                          {1900, "say A Fractor is coming! It withstands lasers: build rocket towers."}},
                         difficulty)},
            {}};
}

}  // namespace qor
