#pragma once

#include "battle/panel/production_group.h"
#include "battle/panel/tip_line.h"
#include "battle/portals/portals_container.h"

namespace qor {

// The panel at the bottom of the screen, with menus for towers, units and portals.
class ControlPanel : public Component {
public:
    ControlPanel(BattleGui& gui, ProductionInfoPanel& info);

private:
    struct Menu {
        GuiCoordinator::Panel panel;
        Own<Button> button;
        Container content;
        std::vector<const ProductionGroup*> groups = {};
        // A progress bar on the button. Shows the highest progress of all items.
        FilledRectangle progress{75, 4, 0xFF33E0FF};
    };

    void createMenu(Menu& menu, const std::string& pictures, const std::string& glow, bool isOffered,
                    Point buttonPosition, Point contentPosition);
    template <class Group>
    void addItems(Menu& menu, const std::vector<std::unique_ptr<BaseEntityFactory>>& kinds, const char* slot,
                  ProductionInfoPanel& info);
    void setOpen(Menu& menu, bool open);
    void showLimits();
    void showProgress();
    void onAskedClose(GuiCoordinator::Panel panel);

    BattleGui& m_gui;
    Menu m_towers{GuiCoordinator::TOWERS, {}, {}}, m_units{GuiCoordinator::UNITS, {}, {}},
        m_portals{GuiCoordinator::PORTAL_CONTAINER, {}, {}};
    std::unique_ptr<PortalsContainer> m_portalsMenu;  // null if the level has no menu for portals
    Own<Clip> m_limits;                               // visible while the menu for towers or units is open
    TextField m_towersLimit, m_unitsLimit;
    GTipHelper m_tip{m_gui};
};

}  // namespace qor
