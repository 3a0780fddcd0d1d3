/*
 * Describes a mission as text tables of waves and actions and adds a last wave whose text is
 * computed in code. The mission function copies the constant wave table, changes the copy for the
 * difficulty, appends the computed wave and passes all rows to makeWaves and the action table to
 * makeActions. Since only the copy is changed, each call starts from the same data.
 */
#include <fmt/format.h>

#include <algorithm>

#include "world/opponent/missions/missions.h"

namespace qor {
namespace {

// Each row holds a name, a start, routes, units and actions. The numbers that end a unit entry are
// zero-based positions in the row's own list of routes, so inserting or reordering routes means
// renumbering the units. Starts rise from row to row.
const std::vector<WaveRow> WAVES = {
    {"1", 1000, "36,0 25,1 10,0; 36,2; 36,7 27,7; 36,13 10,12",
     "Zabak 3 (1, 12) 0; Zabak 6 (1, 12) 1; Zabak 3 (1, 12) 2 3", "search 3 way1; build Laser 46,9"},
    {"2", 2200, "36,1; 36,2; 36,3", "Buggy 4/0 (1, 24) 0; Zabak 10/6 (1, 15) 1; Buggy 4/0 (1, 24) 2",
     "search 2 way1 anyTile; search 1 way2; search 2 way3 anyTile; build Laser 51,9"},
    {"3", 3800, "36,7; 36,8", "Buggy 6/5 (1, 24) 0 1", "search 3 all; build Laser 51,10"},
    {"4", 5500, "36,1; 36,14", "Tank 5/3 (1, 36) 0 1", "search 3 all; build Laser 50,9"},
    {"5", 7500, "36,3", "Kamikadze 10/6 (1, 12) 0", "search 3 all; build AntiAir 50,6 49,7 48,8"},
    {"6", 8600, "36,1 35,1; 36,7 35,7; 36,14 35,14",
     "Fractor 1 (1, 48/58) 0; Fractor 2 (1, 48/58) 1; Fractor 1 (1, 48/58) 2; Zabak 5/4 (600, 12) 0 1 2",
     "search 3 all; build Laser 47,10 47,11 47,12; build ParezSlow 46,4"},
    {"7", 10400, "36,3; 36,7; 36,14", "Kamikadze 7/6 (1, 12) 0 1 2",
     "search 3 way1; build Rocket 46,1 47,13 49,12; Kamikadze 150"},
    {"8", 11400, "36,1; 36,7; 36,14", "Tank 5/4 (1, 36) 0 1 2", "search 3 all; build Rocket 50,14"},
    {"9", 13000, "36,0; 36,1; 36,2; 36,3", "Zabak 4/3 (1, 12) 0 1 2 3",
     "search 5 all; Zabak 250/200; build Rocket 50,11"},
    {"10", 14200, "36,5; 36,6; 36,7; 36,8", "Tank 3 (1, 24) 0 1 2 3",
     "search 5 all; build AntiAir 49,3 49,0"},
    {"11", 15700, "36,2; 36,6; 36,7; 36,14", "Buggy 4 (1, 24) 0; Zabak 7 (1, 12) 1 2; Buggy 4 (1, 24) 3",
     "search 5 all; Zabak 250/240; Buggy 220/210; build Rocket 50,8 50,10"},
    {"12", 17500, "36,11; 36,12; 36,13; 36,14",
     "Fractor 2/1 (1, 48) 0; Fractor 1 (1, 48) 1 2; Fractor 2/1 (1, 48) 3",
     "search 5 all; Fractor 1000; build ParezSlow 51,7"},
    {"13", 19300, "36,5", "Kamikadze 16/17 (1, 12) 0", "search 11 all; Kamikadze 300/200"},
    {"14", 20500, "36,2; 36,6; 36,7; 36,14", "Buggy 5 (1, 24) 0; Tank 4 (1, 36) 1 2; Buggy 5 (1, 24) 3",
     "search 5 all; Tank 300; Buggy 300"},
    {"15", 21500, "36,0; 36,2; 36,4", "Tank 2 (1, 36) 0 1 2", ""},
    {"16", 23000, "36,12; 36,13; 36,14", "Zabak 5 (1, 12) 0 1 2", ""},
    {"17", 24000, "36,5", "Kamikadze 16/15 (1, 12) 0", "search 11 all; Kamikadze 200"},
    {"18", 25000, "36,12; 36,13; 36,14", "Zabak 5 (1, 24) 0 1 2", ""},
    {"19", 26400, "36,0; 36,2; 36,4; 36,7; 36,8; 36,9",
     "Tank 3 (1, 36) 0 1 2; Buggy 3 (120, 24) 3; Buggy 4 (120, 24) 4; Buggy 3 (120, 24) 5",
     "search 5 all; Tank 410/400; Buggy 220/200"},
};

const std::vector<ActionRow> ACTIONS = {
    {100, "build Parez 51,1"},
    {200, "build Parez 51,3"},
    {400, "build Parez 53,2"},
    {5, "build Laser 48,6 48,13"},
    {50, "say Objective: Defeat enemy before the wave 20."},
    {6500, "say Beware! Radar has detected air strike!"},
};

// The last wave. The player's objective is to win before it, so its Raptors get stronger and stronger.
WaveRow swarm() {
    // The first 4 volleys use three lanes and the other 48 use six, which makes 4 * 3 + 48 * 6 =
    // 300 Raptor entries.
    constexpr int VOLLEYS = 52, SMALL_VOLLEYS = 4;
    std::string units, actions;
    for (int volley = 0; volley < VOLLEYS; ++volley) {
        // Volleys are 200 apart: 1, 201, 401 and so on up to 10201 for the last one.
        const int begin = 1 + 200 * volley;
        const auto add = [&](int lane, int delay) {
            // The extra 1 puts the units behind the volley's "@" action: volley 1 has its action
            // at 201 and its first Raptors at 202.
            units += fmt::format("Raptor 1 ({}, 24) {}; ", begin + 1 + delay, lane);
        };
        const bool small = volley < SMALL_VOLLEYS;
        add(1, 0);
        add(2, small ? 15 : 30);
        if (!small) {
            add(3, 30);
            add(4, 0);
            add(5, 15);
        }
        add(0, 15);
        // The value grows with the volley's time, and the factor rises after the small volleys: 4
        // at first, 2404 for volley 3, then 4806 for volley 4 and 61206 for the last.
        actions += fmt::format("@{} Raptor {}; ", begin, (small ? 4 : 6) * begin);
    }
    // The six routes belong to lanes 0 to 5 above, in this order.
    return {"20", 28700, "36,4 14,4; 36,6 14,6; 36,8 14,8; 36,3 14,3; 36,5 14,5; 36,7 14,7", units, actions};
}

}  // namespace

Mission practice5(Difficulty difficulty) {
    std::vector<WaveRow> rows = WAVES;
    if (difficulty == EASY) {  // start with the second wave, at the time of the first
        rows.erase(rows.begin());
        // The time comes from WAVES because the first row has just been erased from the copy. Wave
        // 2 now starts at 1000 instead of 2200, and the later waves keep their times.
        rows.front().start = WAVES.front().start;
    } else {
        // The search result is used directly, so WAVES must keep a row named "10". The text starts
        // with a separator because that row already has actions.
        std::ranges::find(rows, "10", &WaveRow::name)->actions += "; Tank 290";
    }
    rows.push_back(swarm());
    return {{makeWaves(rows, difficulty), makeActions(ACTIONS, difficulty)}, {}};
}

}  // namespace qor
