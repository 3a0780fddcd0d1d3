#pragma once

#include "battle/panel/production_group.h"
#include "battle/panel/tip_line.h"
#include "battle/portals/portals_container.h"

namespace qor {

// The console at the foot of the battle, with the menus of towers, units and portals. One of them is open at
// most: gui.panels sees to that.
class ControlPanel : public Component {
public:
    ControlPanel(BattleGui& gui, ProductionInfoPanel& info);

private:
    // A key that opens and closes what is beside it.
    struct Menu {
        GuiCoordinator::Panel panel;
        Own<Button> key;
        Container content;
        std::vector<const ProductionGroup*> groups = {};
        FilledRectangle progress{75, 4, 0xFF33E0FF};  // on the key, of what is the nearest to its end
    };

    void layOut(Menu& menu, const std::string& pictures, const std::string& glow, bool offered, Point key,
                Point content);
    template <class Group>
    void fill(Menu& menu, const std::vector<std::unique_ptr<BaseEntityFactory>>& kinds, const char* slot,
              ProductionInfoPanel& info);
    void view(Menu& menu, bool open);
    void showLimits();
    void showProgress();
    void onAskedClose(GuiCoordinator::Panel panel);

    BattleGui& m_gui;
    Menu m_towers{GuiCoordinator::TOWERS, {}, {}}, m_units{GuiCoordinator::UNITS, {}, {}},
        m_portals{GuiCoordinator::PORTAL_CONTAINER, {}, {}};
    std::unique_ptr<PortalsContainer> m_portalsMenu;  // not in all levels
    Own<Clip> m_limits;                               // beside the towers' and the units' menu
    TextField m_towersLimit, m_unitsLimit;
    GTipHelper m_tip{m_gui};
};

}  // namespace qor
