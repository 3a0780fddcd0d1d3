#pragma once

#include <string>

namespace qor {

struct MeasuredTower {
    int price;
    double damage;  // the damage that the tower does while a column of units passes
};
// Builds the tower next to a lane, sends `units` past it, such as "Tank 6", and measures the damage.
MeasuredTower measureTower(const std::string& tower, int level, int mode, const std::string& units);

void printTowerTable();

}  // namespace qor
