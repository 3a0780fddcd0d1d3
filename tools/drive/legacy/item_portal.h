#pragma once

#include "battle/portals/unit_cell.h"

namespace qor::legacy {

// Shows how many units of one type are assigned to a portal, and below how many wait in the base.
class ItemPortal : public Container {
public:
    explicit ItemPortal(const std::string& icon);

    void _setNumbers(int inPortal, int atHome);

private:
    UnitCell m_portal, m_home;
};

}  // namespace qor::legacy
