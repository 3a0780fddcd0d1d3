/*
 * Declares the portal menu and its rows of units. PortalsContainer makes one Portal for each
 * portal of the player, and all of them stay in m_menu, where only the units of the selected one
 * are visible.
 */
#pragma once

#include "battle/portals/portal_tab.h"
#include "battle/portals/sends.h"
#include "gui/component.h"
#include "tools/drive/legacy/checkpoint_controler.h"
#include "tools/drive/legacy/item_portal.h"

namespace qor::legacy {

// Shows the units that are assigned to one portal.
class PortalItemsContainer : public Container {
public:
    PortalItemsContainer(BattleGui& gui, int portal);

    void _goToPortalAll();
    void _goToHomeAll();

private:
    struct Item {
        // Shared by all portals, as it is looked up by the kind of unit alone, and not owned here.
        PortalUnitsContainer& units;
        ItemPortal cell;
    };

    void onFrame();

    const int m_portal;
    std::vector<std::unique_ptr<Item>> m_items;
};

// The menu where the player assigns units to portals and sends them.
class PortalsContainer : public Component {
public:
    explicit PortalsContainer(BattleGui& gui);

private:
    struct Portal {
        PortalTab tab;
        PortalItemsContainer items;
    };

    void _openPortal(int portal);
    void wayClicked(int portal);
    void open(bool open);
    void onAskedClose(GuiCoordinator::Panel panel);
    void refresh();

    BattleGui& m_gui;
    PortalSends m_sends;
    CheckpointControler m_ways;
    Button m_key;
    Container m_menu;
    FilledRectangle m_ground{598, 141, 0xFF000000};
    Button m_attack, m_attackAll, m_goHome, m_goPortal;
    std::vector<std::unique_ptr<Portal>> m_portals;
    // Stays as it is while the menu is closed, so the key opens the same portal again.
    int m_selected = 0;
};

}  // namespace qor::legacy
