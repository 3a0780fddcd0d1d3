#pragma once

#include "battle/portals/unit_cell.h"

namespace qor::legacy {

// Shows two numbers for one type of unit: how many are assigned to a portal, and how many wait in the base.
class ItemPortal : public Container {
public:
    explicit ItemPortal(const std::string& icon);

    void _setNumbers(int inPortal, int atHome);

private:
    UnitCell m_portal, m_home;
};

}  // namespace qor::legacy
