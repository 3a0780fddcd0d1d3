#pragma once

#include <map>

#include "base/amf/fields.h"
#include "base/point.h"
#include "world/opponent/mission.h"

namespace qor {

class Entity;

// Which tower a side builds, where, and when.
struct BuildingTemplate : OrderedRecord {
    void serialize(Fields& fields) override;

    int tick = 0;  // earliest tick at which the construction starts
    std::string factoryName;
    GridPoint coordinate;
    int buildType = 0;  // stored in files, but not used
};

// Whether and when a tower is rebuilt after its destruction.
struct RefreshingTemplate : OrderedRecord {
    void serialize(Fields& fields) override;

    int waitTime = 0;  // ticks from the tower's destruction until it is rebuilt
    int endTick = 0;   // after this tick, the tower isn't rebuilt
    int priority = 0;  // towers with a lower number are built first; not stored in files
};

struct TowerTemplate : OrderedRecord {
    void serialize(Fields& fields) override;

    std::shared_ptr<BuildingTemplate> building;
    std::shared_ptr<RefreshingTemplate> refreshing;
};
using TowerTemplates = std::vector<std::shared_ptr<TowerTemplate>>;

// The towers that haven't been built yet, sorted by priority, then by tick.
class TowerSorter {
public:
    static constexpr int BUILD_LENGTH = 200;  // approximate ticks to build a tower
    static constexpr int WITHOUT_TOWERS = 1000;

    explicit TowerSorter(const TowerTemplates& towers = {});

    void _placeTemplate(std::shared_ptr<TowerTemplate> tower);
    // Removes and returns the first tower that should be complete at this tick. Returns null if there is
    // none.
    std::shared_ptr<TowerTemplate> _getNextTowerToBuild(int tick);
    // Returns the tick of the next tower with the highest `priority`. A tower with a lower one goes first if
    // it can be completed before.
    int _findNextBuildingTick() const;

private:
    std::map<int, TowerTemplates> m_categories;  // by priority; contains no empty lists
};

// Builds the towers of a script, and rebuilds those that are destroyed. The towers aren't stored in mission
// files.
class TowerLogic : public OrderedRecord {
public:
    enum Event { DESTROYED = 1, BUILT = 2 };  // what happened to a tower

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
