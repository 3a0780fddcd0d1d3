#pragma once

#include "world/opponent/mission.h"

namespace qor {

// Missions are written as tables of short texts, with a row for each wave or action. Entries are separated by
// ";". Positions on the map are "column,row". "450/350" means 450, but 350 if the difficulty is EASY.
//
//   lanes    "1,1 14,2 22,7; 1,3 6,11"      the waypoints of two lanes, which are called way1 and way2;
//                                           "west: 1,3 6,11" has its own name
//   units    "Tank 3 (1, 36) 0 1"           three tanks on each of the lanes 0 and 1 (way1 and way2), sent
//                                           1 + 36, 1 + 2 * 36 and 1 + 3 * 36 ticks after the wave starts
//   actions  "search 3 all; Tank 450/350"   two actions; readActions() describes all kinds
//
// An action can have its own tick: "@59 Tank 100". All ticks last 1/30 s, except those in `units`, which are
// ticks of the simulation.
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

// Both functions throw ArgumentError if a text in `rows` is invalid.
std::vector<Wave> makeWaves(const std::vector<WaveRow>& rows, Difficulty difficulty);
std::vector<MissionAction> makeActions(const std::vector<ActionRow>& rows, Difficulty difficulty);

}  // namespace qor
