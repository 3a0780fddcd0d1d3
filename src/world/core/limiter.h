#pragma once

#include <map>
#include <string>

#include "base/signal.h"

namespace qor {

class BaseEntityFactory;

// Limits the units and towers that a side may have at once: by slots for each of the two kinds, and by the
// number of entities in a production group.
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
        std::map<std::string, int> groups;  // number of entities
        int total = 0;                      // used slots
    };
    void change(const BaseEntityFactory& factory, int by);

    int m_maxTowers, m_maxUnits;
    Count m_units, m_towers;
};

}  // namespace qor
