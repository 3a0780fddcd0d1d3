#pragma once

#include "world/opponent/mission.h"

namespace qor {

// Missions are written as rows of short texts, so that they can be read as the tables they are. Entries are
// separated by ";". Cells are "column,row". A number can differ by difficulty: "normal/easy".
//
//   lanes    "1,1 14,2 22,7; 1,3 6,11"          named way1, way2, …; another name comes first: "way4: 1,5"
//   units    "Tank 3 (1, 36) 0 1"               three on each of two lanes, at 37, 73 and 109 after the start
//   actions  "search 3 all; Tank 450/350"       see mission_language.cpp for the words
//
// An action's tick is that of the row, or its own: "@59 Tank 100". Ticks of rows and actions are those of the
// reference speed; the distances between units are ticks of any speed.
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

// Throw ArgumentError with the place of a mistake.
std::vector<Wave> makeWaves(const std::vector<WaveRow>& rows, Difficulty difficulty);
std::vector<MissionAction> makeActions(const std::vector<ActionRow>& rows, Difficulty difficulty);

}  // namespace qor
