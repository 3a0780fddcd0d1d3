#pragma once

#include <map>

#include "base/amf/fields.h"
#include "base/point.h"
#include "world/opponent/mission.h"

namespace qor {

class Entity;

// A tower that a side builds by itself.
struct BuildingTemplate : OrderedRecord {
    void own(Fields& fields) override;

    int tick = 0;  // from which on it is begun
    std::string factoryName;
    GridPoint coordinate;
    int buildType = 0;  // for whoever writes the templates
};

// What becomes of it when it is lost.
struct RefreshingTemplate : OrderedRecord {
    void own(Fields& fields) override;

    int waitTime = 0;  // ticks until it is built again
    int endTick = 0;   // the last one in which it may be
    int priority = 0;  // doesn't travel
};

struct TowerTemplate : OrderedRecord {
    void own(Fields& fields) override;

    std::shared_ptr<BuildingTemplate> building;
    std::shared_ptr<RefreshingTemplate> refreshing;
};
using TowerTemplates = std::vector<std::shared_ptr<TowerTemplate>>;

// Towers that are still to be built: by their priority, then by their tick.
class TowerSorter {
public:
    static constexpr int BUILD_LENGTH = 200;  // ticks that a tower takes, more or less
    static constexpr int WITHOUT_TOWERS = 1000;

    explicit TowerSorter(const TowerTemplates& towers = {});

    void _placeTemplate(std::shared_ptr<TowerTemplate> tower);
    // Takes out the first that should stand by now; none: null.
    std::shared_ptr<TowerTemplate> _getNextTowerToBuild(int tick);
    // That of the highest priority, unless a lower one can be finished before.
    int _findNextBuildingTick() const;

private:
    std::map<int, TowerTemplates> m_categories;  // never empty ones
};

// Builds a side's towers, and those anew that it loses. A script may have one. It travels without its towers.
class TowerLogic : public OrderedRecord {
public:
    enum Event { DESTROYED = 1, BUILT = 2 };  // what it hears of a tower

    explicit TowerLogic(const TowerTemplates& towers = {}) : m_sorter(towers) {}

    void _start(Owner& owner, int tick, Script& script);
    void _towerEvent(const Entity& tower, Event event);

private:
    void _notifyTowerLogic(int tick);  // each one

    Owner* m_owner = nullptr;
    Script* m_script = nullptr;
    TowerSorter m_sorter;
    TowerTemplates m_built;
};

void registerTowerLogicAliases();

}  // namespace qor
