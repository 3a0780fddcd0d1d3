#include "world/core/portals.h"

#include <fmt/format.h>

#include <algorithm>

#include "base/errors.h"

namespace qor {

void UnitsContainer::_addUnit(Entity& unit) {
    m_units.push_back(&unit);
    _changed();
}

Entity* UnitsContainer::_popUnit() {
    if (m_units.empty()) return nullptr;
    Entity* unit = m_units.back();
    m_units.pop_back();
    _changed();
    return unit;
}

void UnitsContainer::_setAllocated(int count) {
    if (count == m_allocated) return;
    m_allocated = count;
    _changed();
}

PortalUnitsContainer::PortalUnitsContainer(UnitsContainer& container) : m_container(container) {
    m_container._changed.add(*this, &PortalUnitsContainer::containerChanged);
}

void PortalUnitsContainer::_allocate(int count) {
    count = std::min(count, _available());
    if (count <= 0) return;
    m_allocated += count;
    m_container._setAllocated(m_container._allocated() + count);
}

void PortalUnitsContainer::_release(int count) {
    if (count < 1) throw ArgumentError("count failed condition < 1");
    count = std::min(count, m_allocated);
    m_allocated -= count;
    m_container._setAllocated(m_container._allocated() - count);
}

std::string PortalUnitsContainer::_info() const { return fmt::format("{} / {}", m_allocated, _available()); }

Portal::Portal(int id, const PortalDefinition& definition, const FinishPlace& finish,
               const std::vector<std::unique_ptr<UnitsContainer>>& units)
    : m_id(id), m_definition(definition), m_finish(finish) {
    for (const auto& container : units)
        m_units.emplace_back(container->_getClassType(), std::make_unique<PortalUnitsContainer>(*container));
}

PortalUnitsContainer* Portal::_getPortalUnitsContainer(const std::string& factoryName) const {
    for (const auto& [name, view] : m_units)
        if (name == factoryName) return view.get();
    return nullptr;
}

}  // namespace qor
