#pragma once

#include "battle/portals/unit_cell.h"

namespace qor::older {

// One kind of unit as a portal sees it: above those that it holds, below those at home. A click on either
// place calls units there.
class ItemPortal : public Container {
public:
    explicit ItemPortal(const std::string& icon);

    void _setNumbers(int inPortal, int atHome);
    void _setLoading(std::optional<int> percent);  // of one that is being made

    std::function<void(bool ctrl)> _inPortalClicked, _atHomeClicked;

private:
    void onPortal(PointerEvent& event) { _inPortalClicked(event.ctrl); }
    void onHome(PointerEvent& event) { _atHomeClicked(event.ctrl); }

    UnitCell m_portal, m_home;
    Own<Clip> m_loading;
};

}  // namespace qor::older
