#pragma once

#include "battle/portals/portal_tab.h"
#include "battle/portals/route_editor.h"
#include "battle/portals/sends.h"
#include "battle/portals/unit_cell.h"
#include "gui/button.h"
#include "gui/hold_slider.h"

namespace qor {

// Rises over a cell while it is held and swiped upward, with the number of units that it means.
class PortalSwipeView : public Container {
public:
    PortalSwipeView();

    void _rollOver();  // a part of it comes up
    void _rollOut();
    void _progress(double upward, int count);

private:
    Container m_body;
    Own<Clip> m_strip, m_alert;
    TextField m_counter;
    HoldSlider m_slider;
};

// Sends the chosen portal's units; its letter sinks with the key.
class AttackKey : public Button {
public:
    AttackKey();
    void setPortal(int portal) { m_letter.setText(portalLetter(portal)); }

private:
    void refresh() override;

    TextField m_letter;
};

// The portals' menu. Below wait the units at home, above those that are set aside for the chosen portal; the
// units of one portal, or of all, go with a press. It also leads the routes on the battlefield.
class PortalsContainer : public Container {
public:
    PortalsContainer(BattleGui& gui, std::function<void(bool open)> openMenu);

private:
    struct Kind {  // of units
        std::string factory, icon, name;
    };
    struct Row {  // of a portal
        PortalTab tab;
        std::vector<Own<UnitCell>> cells;
    };

    void makeButtons();
    Own<UnitCell> newCell(Container& row, int kind, double top, UnitCell::WhenEmpty whenEmpty);
    void makeHome();
    void makeRow(int portal);
    PortalUnitsContainer& unitsOf(int kind) const;

    void select(int portal);
    void startTapped(int portal);
    void onPanel(GuiCoordinator::Panel panel, bool open);

    void allocate(int kind, int count);
    void release(int kind, int count);
    void fly(int kind, bool up);
    bool send(int portal) { return m_sends.send(portal, m_routes.cells(portal)); }

    void hold(int kind);
    void onRelease(PointerEvent&);
    void refresh();
    void refreshTabs();

    BattleGui& m_gui;
    const std::function<void(bool)> m_openMenu;
    CheckpointControlerV2 m_routes;
    std::vector<Kind> m_kinds;
    PortalSends m_sends;
    int m_selected = 0;

    FilledRectangle m_ground{598, 141, 0xFF000000};
    AttackKey m_attack;
    Button m_attackAll, m_goHome, m_goPortal;
    std::vector<std::unique_ptr<Row>> m_rows;  // by portal
    Container m_window, m_shelf;               // the chosen portal's row is seen
    std::vector<Own<UnitCell>> m_home;
    std::vector<Own<Clip>> m_cards;  // that fly between the rows
    PortalSwipeView m_swipe;
    HoldSwipeMouse m_hold;
    static constexpr int NOTHING = -1;
    int m_held = NOTHING;  // the kind
};

}  // namespace qor
