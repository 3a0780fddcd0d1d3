#pragma once

#include "world/opponent/mission.h"

namespace qor {

// Missions are written as tables of short texts, with a row for each wave or action. Entries are separated by
// ";". Cells are "column,row". Numbers can depend on the difficulty: "normal/easy".
//
//   lanes    "1,1 14,2 22,7; 1,3 6,11"      the waypoints of two lanes, which are called way1 and way2;
//                                           "west: 1,3 6,11" has its own name
//   units    "Tank 3 (1, 36) 0 1"           three tanks on each of the first two lanes, 37, 73 and 109 ticks
//                                           after the start of the wave
//   actions  "search 3 all; Tank 450/350"   see readActions() for all words
//
// An action can have its own tick: "@59 Tank 100". All ticks are ticks of the reference speed, apart from
// those in `units`, which are ticks of the battle.
enum Difficulty { NORMAL, EASY };

struct WaveRow {
    std::string name;
    int start;
    std::string lanes;
    std::string units;
    std::string actions;
};

struct ActionRow {
    int tick;
    std::string actions;
};

// Both functions throw ArgumentError if a text is wrong. The message names the row and the place in the text.
std::vector<Wave> makeWaves(const std::vector<WaveRow>& rows, Difficulty difficulty);
std::vector<MissionAction> makeActions(const std::vector<ActionRow>& rows, Difficulty difficulty);

}  // namespace qor
