#pragma once

#include "world/core/portals.h"

namespace qor {

// Assigns the units of one type that wait in the base to the portals. The simulation doesn't know the
// assignment until the player sends the units.
class PortalUnitsContainer : public Listener {
public:
    PortalUnitsContainer(UnitsContainer& waiting, size_t portals);

    int _allocated(int portal) const { return m_allocated[portal]; }
    int _available() const;
    void _allocate(int portal, int count);  // at most the available units
    void _release(int portal, int count);   // at most the allocated units

    SafeSignal<> _changed;

private:
    void onUnitsChanged() { _changed(); }

    const UnitsContainer& m_waiting;
    std::vector<int> m_allocated;
};

}  // namespace qor
