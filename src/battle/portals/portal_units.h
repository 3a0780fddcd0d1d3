#pragma once

#include "world/core/portals.h"

namespace qor {

// Of the units of one factory that wait in the base: how many the player has set aside for each portal. Only
// his screen knows; the battle hears of it when he sends them.
class PortalUnitsContainer : public Listener {
public:
    PortalUnitsContainer(UnitsContainer& waiting, size_t portals);

    int _allocated(int portal) const { return m_allocated[portal]; }
    int _available() const;
    void _allocate(int portal, int count);  // as many as are there
    void _release(int portal, int count);   // as many as are allocated

    SafeSignal<> _changed;

private:
    void tell() { _changed(); }

    const UnitsContainer& m_waiting;
    std::vector<int> m_allocated;
};

}  // namespace qor
