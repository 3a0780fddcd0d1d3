#pragma once

#include <climits>
#include <memory>
#include <string>
#include <vector>

#include "base/signal.h"
#include "world/map/map_definition.h"

namespace qor {

class Entity;

// The units of one factory that wait in the base.
class UnitsContainer {
public:
    explicit UnitsContainer(std::string factoryName) : m_factoryName(std::move(factoryName)) {}

    const std::string& _getClassType() const { return m_factoryName; }
    int _count() const { return static_cast<int>(m_units.size()); }
    void _addUnit(Entity& unit);
    Entity* _popUnit();  // the newest, or none

    // How many of them the local player has set aside for portals. Other peers don't know.
    int _allocated() const { return m_allocated; }
    void _setAllocated(int count);

    SafeSignal<> _changed;

private:
    std::string m_factoryName;
    std::vector<Entity*> m_units;
    int m_allocated = 0;
};

// One portal's view of a container: what the local player will send through it.
class PortalUnitsContainer : public Listener {
public:
    explicit PortalUnitsContainer(UnitsContainer& container);

    int _allocated() const { return m_allocated; }
    int _available() const { return m_container._count() - m_container._allocated(); }
    void _allocate(int count);           // as many as are there
    void _release(int count = INT_MAX);  // as many as are allocated
    std::string _info() const;
    bool _showCancelButton() const { return m_allocated > 0; }

    SafeSignal<> _changed;

private:
    void containerChanged() { _changed(); }

    UnitsContainer& m_container;
    int m_allocated = 0;
};

// A gate through which a side's units enter the battlefield.
class Portal {
public:
    Portal(int id, const PortalDefinition& definition, const FinishPlace& finish,
           const std::vector<std::unique_ptr<UnitsContainer>>& units);

    int _getId() const { return m_id; }
    const PortalDefinition& _getPortalDefinition() const { return m_definition; }
    const FinishPlace& _getFinishPlace() const { return m_finish; }
    PortalUnitsContainer* _getPortalUnitsContainer(const std::string& factoryName) const;

private:
    int m_id;
    const PortalDefinition& m_definition;
    const FinishPlace& m_finish;
    std::vector<std::pair<std::string, std::unique_ptr<PortalUnitsContainer>>> m_units;
};

}  // namespace qor
