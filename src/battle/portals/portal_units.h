#pragma once

#include "world/core/portals.h"

namespace qor {

// Stores how many units of one type the player has assigned to each portal. The simulation doesn't know these
// numbers until the player sends the units.
class PortalUnitsContainer : public Listener {
public:
    PortalUnitsContainer(UnitsContainer& waiting, size_t portals);

    int _allocated(int portal) const { return m_allocated[portal]; }
    int _available() const;
    void _allocate(int portal, int count);  // `count` is reduced if fewer units are available
    void _release(int portal, int count);   // `count` is reduced if the portal has fewer units

    SafeSignal<> _changed;

private:
    void onUnitsChanged() { _changed(); }

    const UnitsContainer& m_waiting;
    std::vector<int> m_allocated;
};

}  // namespace qor
