/*
 * Runs the menu that fills portals with units and sends them. The key button, a click on a route's
 * start marker and a request of GuiCoordinator to close all lead to open(), which keeps the menu,
 * the route in m_ways and the coordinator in step. m_selected decides which tab, units and route
 * are shown and which portal the single attack and the two move buttons act on. refresh() and
 * PortalItemsContainer::onFrame bring tabs, buttons and numbers up to date each frame. For an
 * attack, the cells of a route go from m_ways to m_sends.
 */
#include "tools/drive/legacy/portals_container.h"

#include "sound/sound_names.h"
#include "world/config/entity_factory.h"

namespace qor::legacy {
namespace {

using Sounds = ExternalSoundDataNames;

// These positions are relative to the lower left corner of the console.
constexpr Point KEY{929, -173}, MENU{331, -141};
// These positions are relative to the portal menu.
constexpr Point ATTACK{0, 0}, ATTACK_ALL{0, 87}, GO_HOME{146, 0}, GO_PORTAL{146, 70}, ITEMS{178, 0};
constexpr int TABS_X = 76, TAB_GAP = 2, PITCH = 70;

// The values are indexes into the lists of skins that the constructor gives to the buttons, so the
// order must match: OPEN is 1, the set with Portal_Button_Selected.
enum Key { CLOSED, OPEN };
enum Attack { READY, GREY };

}  // namespace

PortalItemsContainer::PortalItemsContainer(BattleGui& gui, int portal) : m_portal(portal) {
    for (const auto& kind : gui.player._getUnitFactories()) {
        const GuiSettings& settings = *kind->_getSettings().gui;
        if (!settings.showInGui) continue;
        // Each item has its own allocation, because the display list refers to its cell, which
        // must not move when the vector grows.
        Item& item = *m_items.emplace_back(
            new Item{gui.portalUnits(kind->_getFactoryName()), ItemPortal(settings.controlPanelIconId)});
        // The item is already in the vector, so the first one is at 0 and the third at 140. Kinds
        // that are skipped leave no gap.
        addAt(item.cell, {PITCH * (m_items.size() - 1.0), 0});
    }
    gui.stage._onEnterFrame.add(*this, &PortalItemsContainer::onFrame);
}

void PortalItemsContainer::_goToPortalAll() {
    for (const auto& item : m_items) item->units._allocate(m_portal, item->units._available());
}

void PortalItemsContainer::_goToHomeAll() {
    for (const auto& item : m_items) item->units._release(m_portal, item->units._allocated(m_portal));
}

void PortalItemsContainer::onFrame() {
    if (!visible) return;
    for (const auto& item : m_items)
        item->cell._setNumbers(item->units._allocated(m_portal), item->units._available());
}

PortalsContainer::PortalsContainer(BattleGui& gui)
    : Component(CSSDatabase::_controlPanelCSS),
      m_gui(gui),
      m_sends(gui),
      m_ways(gui),
      m_key({{"Portal_Button_Normal", {}, "Portal_Button_Down"}, {"Portal_Button_Selected"}},
            [this] { open(!m_menu.visible); }),
      m_attack({{"Attack_Button_Normal", {}, "Attack_Button_Down"}, {"Attack_Button_Gray"}},
               [this] {
                   m_gui.sounds._addSound(Sounds::GUI_ATTACK);
                   m_sends.send(m_selected, m_ways.cells(m_selected));
               }),
      m_attackAll({{"Attack_All_Button_Normal", {}, "Attack_All_Button_Down"}, {"Attack_All_Button_Gray"}},
                  [this] {
                      m_gui.sounds._addSound(Sounds::GUI_ATTACK_2);
                      for (int portal = 0; portal < std::ssize(m_portals); ++portal)
                          m_sends.send(portal, m_ways.cells(portal));
                  }),
      m_goHome({{"Go_Home_Button_Normal"}},
               [this] {
                   m_gui.sounds._addSound(Sounds::GUI_ZO_SLOTU);
                   m_portals[m_selected]->items._goToHomeAll();
               }),
      m_goPortal({{"Go_Portal_Button_Normal"}}, [this] {
          m_gui.sounds._addSound(Sounds::GUI_DO_SLOTU);
          m_portals[m_selected]->items._goToPortalAll();
      }) {
    pointerEnabled = false;
    addAt(m_key, KEY);
    addAt(m_menu, MENU);
    m_menu.visible = false;
    m_menu.add(m_ground);
    m_menu.addAt(m_attack, ATTACK);
    m_menu.addAt(m_attackAll, ATTACK_ALL);
    m_menu.addAt(m_goHome, GO_HOME);
    m_menu.addAt(m_goPortal, GO_PORTAL);
    for (int id = 0; id < std::ssize(gui.player._getPortals()); ++id) {
        Portal& portal = *m_portals.emplace_back(new Portal{PortalTab(id), PortalItemsContainer(gui, id)});
        portal.tab.clicked = [this, id] {
            m_gui.sounds._addSound(Sounds::GUI_PORTAL_2);
            _openPortal(id);
        };
        m_menu.add(portal.tab);
        m_menu.addAt(portal.items, ITEMS);
    }

    m_ways._wayClicked = [this](int portal) { wayClicked(portal); };
    gui.panels._askedClose.add(*this, &PortalsContainer::onAskedClose);
    gui.stage._onEnterFrame.add(*this, &PortalsContainer::refresh);
}

void PortalsContainer::_openPortal(int portal) {
    m_selected = portal;
    m_ways._openWay(portal);
}

// With the menu open on portal 0, a click on the marker of portal 2 changes to portal 2, and a
// second click there closes the menu.
void PortalsContainer::wayClicked(int portal) {
    if (m_menu.visible && portal == m_selected) {
        open(false);
    } else {
        m_selected = portal;
        open(true);
    }
}

void PortalsContainer::open(bool open) {
    // Comes before the early return, because the selected portal may have changed while the menu
    // stays open, and its route must then replace the old one.
    open ? _openPortal(m_selected) : m_ways._closeWay();
    if (m_menu.visible == open) return;
    m_menu.visible = open;
    m_key._setState(open ? OPEN : CLOSED);
    // Without this, the menu would show its old tabs and buttons until the next frame.
    refresh();
    open ? m_gui.panels._opened(GuiCoordinator::PORTAL_CONTAINER)
         : m_gui.panels._closed(GuiCoordinator::PORTAL_CONTAINER);
}

void PortalsContainer::onAskedClose(GuiCoordinator::Panel panel) {
    if (panel == GuiCoordinator::PORTAL_CONTAINER) open(false);
}

void PortalsContainer::refresh() {
    if (!m_menu.visible) return;
    // Tabs are stacked by their actual heights: if the first is 30 high, the second starts at 32.
    double top = 0;
    bool any = false;
    for (int id = 0; id < std::ssize(m_portals); ++id) {
        auto& [tab, items] = *m_portals[id];
        const bool ready = m_sends.isReady(id);
        any |= ready;
        tab.show(id == m_selected, ready);
        tab.x = TABS_X;
        tab.y = top;
        top += tab.height() + TAB_GAP;
        items.visible = id == m_selected;
    }
    m_attack._setState(m_sends.isReady(m_selected) ? READY : GREY);
    m_attackAll._setState(any ? READY : GREY);
}

}  // namespace qor::legacy
