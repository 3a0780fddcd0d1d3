#pragma once

#include <map>

#include "base/amf/fields.h"
#include "base/point.h"
#include "world/opponent/mission.h"

namespace qor {

class Entity;

struct BuildingTemplate : OrderedRecord {
    void serialize(Fields& fields) override;

    int tick = 0;  // earliest start of the construction
    std::string factoryName;
    GridPoint coordinate;
    int buildType = 0;  // stored in files, but not used
};

// Settings for rebuilding a destroyed tower.
struct RefreshingTemplate : OrderedRecord {
    void serialize(Fields& fields) override;

    int waitTime = 0;  // ticks after the tower's destruction
    int endTick = 0;   // after this tick, the tower isn't rebuilt
    int priority = 0;  // towers with a lower number are built first; not stored in files
};

struct TowerTemplate : OrderedRecord {
    void serialize(Fields& fields) override;

    std::shared_ptr<BuildingTemplate> building;
    std::shared_ptr<RefreshingTemplate> refreshing;
};
using TowerTemplates = std::vector<std::shared_ptr<TowerTemplate>>;

// The towers that a side still has to build, sorted by priority, then by `BuildingTemplate::tick`.
class TowerSorter {
public:
    static constexpr int BUILD_LENGTH = 200;  // approximate ticks to build a tower
    static constexpr int WITHOUT_TOWERS = 1000;

    explicit TowerSorter(const TowerTemplates& towers = {});

    void _placeTemplate(std::shared_ptr<TowerTemplate> tower);
    // Removes and returns a tower that should be complete by this tick, or null.
    std::shared_ptr<TowerTemplate> _getNextTowerToBuild(int tick);
    int _findNextBuildingTick() const;

private:
    std::map<int, TowerTemplates> m_categories;  // by priority; contains no empty lists
};

// Builds the given towers for a side, and rebuilds them when they are destroyed.
class TowerLogic : public OrderedRecord {
public:
    enum Event { DESTROYED = 1, BUILT = 2 };

    explicit TowerLogic(const TowerTemplates& towers = {}) : m_sorter(towers) {}

    void _start(Owner& owner, int tick, Script& script);
    void _towerEvent(const Entity& tower, Event event);

private:
    void _notifyTowerLogic(int tick);  // called in every tick

    Owner* m_owner = nullptr;
    Script* m_script = nullptr;
    TowerSorter m_sorter;
    TowerTemplates m_built;
};

void registerTowerLogicAliases();

}  // namespace qor
