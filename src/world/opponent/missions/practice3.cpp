/*
 * Builds a mission of 21 waves entirely from fixed texts. Each row of WAVES combines one of the
 * lane constants with its own units and actions, and practice3() passes the rows to the parser
 * with the difficulty, which picks one number from each pair such as "6/3". The texts are parsed
 * when the mission is built, so a mistake in them raises ArgumentError only then.
 */
#include "world/opponent/missions/missions.h"

namespace qor {
namespace {

// Lanes of the waves. mission_language.h describes the format.
constexpr const char* A = "38,6";
// Several waves share most of these constants, so moving a waypoint here changes each of them:
// this one serves waves 2, 5, 9 and 13. Removing a lane makes parsing fail for rows whose units
// still use its number.
constexpr const char* B = "38,1 14,1; 38,14 14,14";
constexpr const char* C = "38,1; 38,7; 38,14";
constexpr const char* D = "38,1 33,1; 38,7 33,7; 38,14 33,14";
constexpr const char* E = "38,1 14,1; 38,12 14,10; 38,14 14,14";
constexpr const char* F = "38,1 14,1 9,1; 38,14 14,14 9,14";
constexpr const char* G = "38,1; 38,2; 38,13; 38,14";
constexpr const char* H = "38,1; 38,2; 38,3";

// "Zabak 6/3 (1, 12) 0" in wave 1 sends six Zabaks at ticks 13 to 73 on normal difficulty, but
// three at 13, 25 and 37 on easy. Lane names count from 1 and lane numbers from 0, so "search 3
// way2 way3" in wave 15 is about lanes 1 and 2, those of the Tanks.
const std::vector<WaveRow> WAVES = {
    {"1", 800, A, "Zabak 6/3 (1, 12) 0", ""},
    {"2", 1600, B, "Zabak 6/3 (1, 12) 0 1", ""},
    {"3", 2400, C, "Zabak 6/3 (1, 12) 0 1 2", "search 3 all; Zabak 120"},
    {"4", 3300, A, "Buggy 6/5 (1, 24) 0", "Buggy 120"},
    {"5", 4200, B, "Buggy 6/4 (1, 24) 0 1", "Buggy 150/120"},
    {"6", 5100, D, "Zabak 6/3 (1, 12) 0; Buggy 6/5 (1, 24) 1; Zabak 6/3 (1, 12) 2",
     "search 3 all; Zabak 90/80; Buggy 120/110"},
    {"7", 6000, D, "Buggy 3 (1, 24) 0 1 2; Zabak 4 (150, 12) 0 1 2",
     "search 3 all; Zabak 250/200; Buggy 200/150"},
    {"8", 7100, A, "Tank 4/3 (1, 36) 0", ""},
    {"9", 8200, B, "Tank 4/3 (1, 36) 0 1", ""},
    {"10", 9300, D, "Zabak 6/5 (200, 12) 0; Tank 5/4 (1, 36) 1; Zabak 6/5 (200, 12) 2",
     "search 3 all; Tank 450/400; Zabak 300/200"},
    {"11", 10500, D,
     "Tank 3/2 (1, 36) 0 1 2; Zabak 4/2 (150, 12) 0; Zabak 4/3 (150, 12) 1; Zabak 4/2 (150, 12) 2",
     "search 2/5 way1; search 3/5 way2; search 2/5 way3; Tank 600/550; Zabak 200"},
    {"12", 12000, A, "Fractor 4/3 (1, 48) 0", ""},
    {"13", 13600, B, "Fractor 4/3 (1, 48) 0 1", ""},
    {"14", 15000, C, "Zabak 8/5 (300, 12) 0; Fractor 3 (1, 48) 1; Zabak 8/5 (300, 12) 2",
     "search 3 all; Zabak 300/250"},
    {"15", 16400, E, "Fractor 4/3 (1, 48) 0; Tank 4/3 (230, 36) 1 2", "search 3 way2 way3; Tank 400/350"},
    {"16", 18300, A, "Kamikadze 7/3 (1, 12) 0", ""},
    {"17", 19100, F, "Kamikadze 7/3 (1, 12) 0 1", ""},
    {"18", 20000, C, "Kamikadze 7/3 (1, 12) 0 1 2", "search 3 all"},
    {"19", 20900, D, "Kamikadze 7/5 (200, 12) 0; Tank 6/5 (1, 36) 1; Kamikadze 7/5 (200, 12) 2",
     "search 3 all; Kamikadze 300; Tank 500/450"},
    {"20", 22000, G, "Tank 5/4 (1, 24) 1 3; Raptor 5/4 (1, 24) 0 2", "Raptor 450/400; Tank 450/400"},
    {"21", 23200, H,
     "Buggy 5 (1, 24) 0; Tank 5 (1, 36) 1; Buggy 5 (1, 24) 2; "
     "Kamikadze 5 (300, 12) 0; Raptor 5 (300, 24) 1; Kamikadze 5 (300, 12) 2",
     "search 7 all; end 540; Raptor 450/400; Kamikadze 250/220; Tank 450/400; Buggy 250/220"},
};

// The second message comes 400 ticks before wave 16, the first one with Kamikadzes.
const std::vector<ActionRow> ACTIONS = {
    {50, "say Objective: Defend your base. Survive 21 waves!"},
    {17900, "say Beware! Kamikadze in the air!"},
};

}  // namespace

Mission practice3(Difficulty difficulty) {
    return {{makeWaves(WAVES, difficulty), makeActions(ACTIONS, difficulty)}, {}};
}

}  // namespace qor
