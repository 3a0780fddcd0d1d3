#pragma once

#include <map>
#include <string>
#include <vector>

namespace qor {

class Entity;
class Owner;

using Amounts = std::map<std::string, int>;  // by factory name

// What one side built, lost and destroyed.
struct PlayerCounter {
    void _countBuilt(const Entity& own);
    void _countLost(const Entity& own);
    void _countDestroyed(const Entity& enemy);

    // The size of an army. `current` only falls when an entity is destroyed: sold towers and units that have
    // reached the enemy's base still count.
    struct MaxArmySummar {
        int current = 0;
        int max = 0;
    };

    Amounts built, lost, destroyed;
    MaxArmySummar units, towers;
    std::vector<int> levelsReached;  // ticks at which the player reached a new level
};

// One side's statistics at the end of a battle.
struct BattleRecordFromCounter {
    std::string _profileName;
    int _finishType = 0;
    int _livesLost = 0;
    int _ticksCount = 0;
    bool _isWinner = false;
    int _maxTowersCount = 0;
    int _maxUnitsCount = 0;
    std::vector<int> _levelsReached;
    int _resourcesAcquired = 0;
    Amounts _unitsCreated, _towersCreated;
    Amounts _enemyUnitsDestroyed, _enemyTowersDestroyed;
    Amounts _myUnitsDestroyed, _myTowersDestroyed;
};

BattleRecordFromCounter battleRecord(const Owner& owner);

}  // namespace qor
