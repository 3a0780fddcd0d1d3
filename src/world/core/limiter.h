#pragma once

#include <map>
#include <string>

#include "base/signal.h"

namespace qor {

class BaseEntityFactory;

// Limits how many units and towers a side may have at once. A production group can also have its own limit.
class EntityLimiter {
public:
    EntityLimiter(int maxTowers, int maxUnits) : m_maxTowers(maxTowers), m_maxUnits(maxUnits) {}

    bool _canBuild(const BaseEntityFactory& factory) const;
    void _entityAdded(const BaseEntityFactory& factory) { change(factory, 1); }
    void _entityRemoved(const BaseEntityFactory& factory) { change(factory, -1); }

    int _getMaxUnits() const { return m_maxUnits; }
    int _getmaxTowers() const { return m_maxTowers; }
    int _getCurrentUnitsTotal() const { return m_units.total; }
    int _getCurrentTowersTotal() const { return m_towers.total; }

    SafeSignal<> _signalUnitsTotalChanged, _signalTowersTotalChanged;

private:
    struct Count {
        std::map<std::string, int> groups;  // entities in each production group
        int total = 0;                      // sum of the entities' `slotsPerEntity`
    };
    void change(const BaseEntityFactory& factory, int by);

    int m_maxTowers, m_maxUnits;
    Count m_units, m_towers;
};

}  // namespace qor
