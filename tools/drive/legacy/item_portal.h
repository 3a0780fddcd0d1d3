#pragma once

#include "battle/portals/unit_cell.h"

namespace qor::legacy {

// One kind of unit as a portal sees it: above those that it holds, below those at home.
class ItemPortal : public Container {
public:
    explicit ItemPortal(const std::string& icon);

    void _setNumbers(int inPortal, int atHome);

private:
    UnitCell m_portal, m_home;
};

}  // namespace qor::legacy
