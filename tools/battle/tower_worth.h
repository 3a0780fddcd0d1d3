#pragma once

#include <string>

namespace qor {

// What a tower does for its price, up to its level and with one of its weapons.
struct TowerWorth {
    int paid;
    double damage;  // that it does alone to a column of units which it can't stop
};
TowerWorth worthOf(const std::string& tower, int level, int mode, const std::string& units);

void printTowerTable();

}  // namespace qor
