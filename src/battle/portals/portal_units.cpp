/*
 * Assigns waiting units to portals by counting alone, and passes on changes of the waiting units
 * as its own `_changed`.
 */
#include "battle/portals/portal_units.h"

#include <algorithm>
#include <numeric>

namespace qor {

PortalUnitsContainer::PortalUnitsContainer(UnitsContainer& waiting, size_t portals)
    : m_waiting(waiting), m_allocated(portals) {
    waiting._changed.add(*this, &PortalUnitsContainer::onUnitsChanged);
}

int PortalUnitsContainer::_available() const {
    return m_waiting._count() - std::accumulate(m_allocated.begin(), m_allocated.end(), 0);
}

void PortalUnitsContainer::_allocate(int portal, int count) {
    // With 7 waiting and 5 assigned units, a request for 4 assigns 2. If none are available,
    // nothing is emitted.
    count = std::min(count, _available());
    if (count <= 0) return;
    m_allocated[portal] += count;
    _changed();
}

void PortalUnitsContainer::_release(int portal, int count) {
    m_allocated[portal] -= std::min(count, m_allocated[portal]);
    _changed();
}

}  // namespace qor
