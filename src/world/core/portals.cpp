/*
 * Treats the waiting units as a stack. _changed is emitted after the list is updated, and not for
 * a pop from an empty container.
 */
#include "world/core/portals.h"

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

}  // namespace qor
