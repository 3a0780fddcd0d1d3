#pragma once

#include <map>
#include <string>

#include "base/config.h"
#include "base/signal.h"

namespace qor {

class BaseEntityFactory;

// How much of an army a side may hold at once: slots for units and for towers, and a cap for a production
// group where its factory has one.
class EntityLimiter {
public:
    bool _canBuild(const BaseEntityFactory& factory) const;
    void _entityAdded(const BaseEntityFactory& factory) { change(factory, 1); }
    void _entityRemoved(const BaseEntityFactory& factory) { change(factory, -1); }

    int _getMaxUnits() const { return GameConfig::MAX_UNITS; }
    int _getmaxTowers() const { return GameConfig::MAX_TOWERS; }
    int _getCurrentUnitsTotal() const { return m_units.total; }
    int _getCurrentTowersTotal() const { return m_towers.total; }

    SafeSignal<> _signalUnitsTotalChanged, _signalTowersTotalChanged;

private:
    struct Count {
        std::map<std::string, int> groups;  // entities
        int total = 0;                      // slots
    };
    void change(const BaseEntityFactory& factory, int by);

    Count m_units, m_towers;
};

}  // namespace qor
