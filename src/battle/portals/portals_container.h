#pragma once

#include "battle/portals/portal_tab.h"
#include "battle/portals/route_editor.h"
#include "battle/portals/sends.h"
#include "battle/portals/unit_cell.h"
#include "gui/button.h"
#include "gui/hold_slider.h"

namespace qor {

// While the player swipes upward from a unit's icon, shows how many units will be assigned to the portal.
class PortalSwipeView : public Container {
public:
    PortalSwipeView();

    void _rollOver();  // called when the player has held down a unit's icon for a moment
    void _rollOut();
    void _progress(double upward, int count);

private:
    Container m_body;
    Own<Clip> m_strip, m_alert;
    TextField m_counter;
    HoldSlider m_slider;
};

// The button that sends the units of the selected portal.
class AttackButton : public Button {
public:
    AttackButton();
    void setPortal(int portal) { m_letter.setText(portalLetter(portal)); }

private:
    void refresh() override;

    TextField m_letter;
};

// The menu for portals. The lower row shows the units that wait in the base, the upper row those that are
// assigned to the selected portal. While the menu is open, the player can edit this portal's route.
class PortalsContainer : public Container {
public:
    PortalsContainer(BattleGui& gui, std::function<void(bool open)> openMenu);

private:
    struct UnitType {
        std::string factory, icon, name;
    };
    struct Row {  // a portal's tab, and the units assigned to it
        PortalTab tab;
        std::vector<Own<UnitCell>> cells;
    };

    void makeButtons();
    Own<UnitCell> newCell(Container& row, int kind, double top, UnitCell::WhenEmpty whenEmpty);
    void makeHomeCells();
    void makeRow(int portal);
    PortalUnitsContainer& unitsOf(int kind) const;

    void select(int portal);
    void startTapped(int portal);
    void onPanel(GuiCoordinator::Panel panel, bool open);

    void allocate(int kind, int count);
    void release(int kind, int count);
    void animateCard(int kind, bool up);
    bool send(int portal) { return m_sends.send(portal, m_routes.cells(portal)); }

    void holdType(int kind);
    void onRelease(PointerEvent&);
    void refresh();
    void refreshTabs();

    BattleGui& m_gui;
    const std::function<void(bool)> m_openMenu;
    CheckpointControlerV2 m_routes;
    std::vector<UnitType> m_kinds;
    PortalSends m_sends;
    int m_selected = 0;

    FilledRectangle m_ground{598, 141, 0xFF000000};
    AttackButton m_attack;
    Button m_attackAll, m_goHome, m_goPortal;
    std::vector<std::unique_ptr<Row>> m_rows;  // one for each portal
    Container m_window, m_allRows;             // m_window scrolls to the selected portal's row in m_allRows
    std::vector<Own<UnitCell>> m_homeCells;
    // Copies of the unit icons, which move when the player assigns units to the portal or returns them to the
    // base.
    std::vector<Own<Clip>> m_cards;
    PortalSwipeView m_swipe;
    HoldSwipeMouse m_hold;
    static constexpr int NONE = -1;
    int m_heldType = NONE;  // index in `m_kinds` of the unit type whose icon the player holds
};

}  // namespace qor
