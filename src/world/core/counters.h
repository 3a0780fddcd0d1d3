#pragma once

#include <map>
#include <string>
#include <vector>

namespace qor {

class Entity;
class Owner;

using Amounts = std::map<std::string, int>;  // numbers of entities, by factory name

struct PlayerCounter {
    void _countBuilt(const Entity& own);
    void _countLost(const Entity& own);
    void _countDestroyed(const Entity& enemy);

    // `current` is the number built minus the number destroyed, so it includes sold towers and units that
    // have reached the enemy's base.
    struct MaxArmySummar {
        int current = 0;
        int max = 0;
    };

    Amounts built, lost, destroyed;
    MaxArmySummar units, towers;
    std::vector<int> levelsReached;  // the tick at which each level was reached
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
