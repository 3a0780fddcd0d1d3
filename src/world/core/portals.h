#pragma once

#include <string>
#include <vector>

#include "base/signal.h"
#include "world/map/map_definition.h"

namespace qor {

class Entity;

// The units of one type that wait in the player's base.
class UnitsContainer {
public:
    explicit UnitsContainer(std::string factoryName) : m_factoryName(std::move(factoryName)) {}

    const std::string& _getClassType() const { return m_factoryName; }
    int _count() const { return static_cast<int>(m_units.size()); }
    void _addUnit(Entity& unit);
    Entity* _popUnit();  // the unit that was added last; null if there is none

    SafeSignal<> _changed;

private:
    std::string m_factoryName;
    std::vector<Entity*> m_units;
};

// Where a side's units enter the map, and the finish that they must reach.
class Portal {
public:
    Portal(int id, const PortalDefinition& definition, const FinishPlace& finish)
        : m_id(id), m_definition(definition), m_finish(finish) {}

    int _getId() const { return m_id; }
    const PortalDefinition& _getPortalDefinition() const { return m_definition; }
    const FinishPlace& _getFinishPlace() const { return m_finish; }

private:
    int m_id;
    const PortalDefinition& m_definition;
    const FinishPlace& m_finish;
};

}  // namespace qor
