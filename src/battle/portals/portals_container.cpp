/*
 * Lets the player distribute waiting units among portals and send them. Taps, swipes and the two
 * buttons for all units end in allocate() or release(), which change the PortalUnitsContainer of a
 * unit type for the selected portal; its `_changed` signal then leads to refresh(), which reads
 * the numbers back into the cells. Sending goes through `m_sends`, whose signal updates the tabs
 * and attack buttons. The same `kind` is an index in `m_kinds`, `m_homeCells`, `m_cards` and a
 * row's cells.
 */
#include "battle/portals/portals_container.h"

#include <cmath>

#include "display/tween.h"
#include "sound/sound_names.h"
#include "world/config/entity_factory.h"

namespace qor {
namespace {

// Positions in pixels, relative to the upper left corner of the first unit icon.
constexpr double PITCH = 70;
constexpr Point ATTACK{-178, 0}, ATTACK_ALL{-178, 87}, GO_HOME{-32, 0}, GO_PORTAL{-32, 70};
constexpr int TABS_X = -102, TAB_GAP = 2;
constexpr Point ATTACK_LETTER{18, 15};  // relative to the attack button
constexpr int PRESSED_LETTER_OFFSET = 2;

constexpr int MAX_SWIPE_UNITS = 10;
// The visible fraction of the strip for assigning units, before an upward swipe reveals the rest.
constexpr double VISIBLE_BEFORE_SWIPE = 0.35;
constexpr int SLIDE_FRAMES = 5, SELECT_FRAMES = 10, CARD_FRAMES = 30;

// The values are indices in the image lists of both attack buttons.
enum AttackButtonState { READY, GREY };

// Drops the sign, because an upward swipe has a negative `down`, and the fraction: -0.37 gives 3
// units.
int amountOf(double swipe) { return static_cast<int>(std::abs(swipe) * MAX_SWIPE_UNITS); }

}  // namespace

PortalSwipeView::PortalSwipeView()
    : m_strip(makeSymbol("AttackSlider")),
      m_alert(makeSymbol("AttackSlider_Red_Alert")),
      m_counter(DISPLAY_FONT, 16, 0x66CC00),
      m_slider(m_body, static_cast<int>(m_strip->width()), static_cast<int>(m_strip->height()),
               HoldSlider::TYPE_TOP) {
    // The strip lies over the held icon and must not catch the pointer.
    pointerEnabled = childrenPointerEnabled = false;
    m_body.add(*m_strip);
    m_body.add(*m_alert);
    m_body.addAt(m_counter, {20, 37});
    add(m_slider);
    m_slider._slideProgress(0);
}

void PortalSwipeView::_rollOver() {
    _progress(0, 0);
    // _progress() has moved the strip to its visible part, so it is put back at 0 before it slides
    // in.
    m_slider._slideProgress(0);
    m_slider._slideProgress(VISIBLE_BEFORE_SWIPE, SLIDE_FRAMES);
}

void PortalSwipeView::_rollOut() { m_slider._slideProgress(0, SLIDE_FRAMES); }

void PortalSwipeView::_progress(double upward, int count) {
    m_counter.setText(count > 0 ? "+" + std::to_string(count) : "0");
    m_alert->visible = upward >= 1;
    // Maps the swipe onto the part still hidden: 0 gives 0.35, 0.5 gives 0.675 and 1 gives 1.
    m_slider._slideProgress(upward * (1 - VISIBLE_BEFORE_SWIPE) + VISIBLE_BEFORE_SWIPE);
}

AttackButton::AttackButton()
    : Button({{"Attack_Button_Normal", {}, "Attack_Button_Down"}, {"Attack_Button_Gray"}}),
      m_letter(DISPLAY_FONT, 40, 0xDDDDDD) {
    addAt(m_letter, ATTACK_LETTER);
}

void AttackButton::refresh() {
    Button::refresh();
    // The letter isn't part of the picture, so it is moved along when the pressed picture appears.
    m_letter.y = ATTACK_LETTER.y + (isDown() && _getState() == READY ? PRESSED_LETTER_OFFSET : 0);
}

PortalsContainer::PortalsContainer(BattleGui& gui, std::function<void(bool open)> openMenu)
    : m_gui(gui),
      m_openMenu(std::move(openMenu)),
      m_routes(gui),
      m_sends(gui),
      m_attackAll({{"Attack_All_Button_Normal", {}, "Attack_All_Button_Down"}, {"Attack_All_Button_Gray"}}),
      m_goHome({{"Go_Home_Button_Normal"}}),
      m_goPortal({{"Go_Portal_Button_Normal"}}),
      m_hold(gui.stage) {
    // Unit types hidden from the menu are left out, so `kind` isn't an index in the player's list
    // of factories.
    for (const auto& kind : gui.player._getUnitFactories())
        if (kind->_getSettings().gui->showInGui)
            m_kinds.push_back({kind->_getFactoryName(), kind->_getSettings().gui->controlPanelIconId,
                               kind->_getProductionInfo().entityName});
    addAt(m_ground, {ATTACK.x, 0});
    makeButtons();
    m_window.viewport = Rectangle{0, 0, PITCH * m_kinds.size(), PITCH};
    m_window.add(m_allRows);
    add(m_window);
    makeHomeCells();
    // A portal's id is used as its index in `m_rows`, so the portals must come in order of their
    // ids, starting at 0.
    for (const auto& portal : gui.player._getPortals()) makeRow(portal->_getId());
    add(m_swipe);

    m_routes.startTapped = [this](int portal) { startTapped(portal); };
    m_gui.panels._panelChanged.add(*this, &PortalsContainer::onPanel);
    m_sends.changed.add(*this, &PortalsContainer::refreshTabs);
    m_gui.stage._release.add(*this, &PortalsContainer::onRelease);
    // Needs all rows and home cells, so it comes last.
    refresh();
}

void PortalsContainer::makeButtons() {
    const auto place = [this](Button& button, Point at, const char* meaning, std::function<void()> clicked) {
        button.clicked = std::move(clicked);
        button.tooltip = meaning;
        addAt(button, at);
    };
    place(m_attack, ATTACK, "", [this] {  // refreshTabs() sets the tooltips of these two buttons
        if (send(m_selected)) m_gui.sounds._addSound(ExternalSoundDataNames::GUI_ATTACK_2);
    });
    place(m_attackAll, ATTACK_ALL, "", [this] {
        bool any = false;
        // `|=` evaluates send() for each portal; `||` would stop after the first that sends.
        for (int portal = 0; portal < std::ssize(m_rows); ++portal) any |= send(portal);
        if (any) m_gui.sounds._addSound(ExternalSoundDataNames::GUI_ATTACK_2);
    });
    place(m_goHome, GO_HOME, "All back home", [this] {
        // INT_MAX stands for all units, since release() reduces it to those present.
        for (int kind = 0; kind < std::ssize(m_kinds); ++kind) release(kind, INT_MAX);
    });
    place(m_goPortal, GO_PORTAL, "All to this portal", [this] {
        for (int kind = 0; kind < std::ssize(m_kinds); ++kind) allocate(kind, INT_MAX);
    });
}

Own<UnitCell> PortalsContainer::newCell(Container& row, int kind, double top, UnitCell::WhenEmpty whenEmpty) {
    Own<UnitCell> cell = make<UnitCell>(m_kinds[kind].icon, whenEmpty);
    cell->tooltip = m_kinds[kind].name;
    row.addAt(*cell, {PITCH * kind, top});
    return cell;
}

void PortalsContainer::makeHomeCells() {
    for (int kind = 0; kind < std::ssize(m_kinds); ++kind) {
        m_homeCells.push_back(newCell(*this, kind, PITCH, UnitCell::SHOWS_GREY));
        unitsOf(kind)._changed.add(*this, &PortalsContainer::refresh);
        m_homeCells.back()->pressed = [this, kind] { holdType(kind); };
        m_homeCells.back()->tapped = [this, kind] { allocate(kind, 1); };
        m_cards.push_back(makeSymbol(m_kinds[kind].icon));
        m_cards.back()->name.clear();  // tests find unit icons by name, and must not find this copy
        m_cards.back()->visible = m_cards.back()->pointerEnabled = m_cards.back()->childrenPointerEnabled =
            false;
        add(*m_cards.back());
    }
    m_hold.started = [this] { m_swipe._rollOver(); };
    m_hold.progressed = [this](double, double down) { m_swipe._progress(-down, amountOf(down)); };
    m_hold.ended = [this](double, double down) {
        // The menu may have been closed during the swipe, which then assigns nothing.
        if (m_gui.panels._isOpened(GuiCoordinator::PORTAL_CONTAINER)) allocate(m_heldType, amountOf(down));
    };
}

void PortalsContainer::makeRow(int portal) {
    // On the heap, so that the tab, a child of this container, keeps its address when `m_rows`
    // grows.
    Row& row = *m_rows.emplace_back(new Row{PortalTab(portal), {}});
    row.tab.clicked = [this, portal] {
        m_gui.sounds._addSound(ExternalSoundDataNames::GUI_PORTAL_2);
        select(portal);
    };
    row.tab.x = TABS_X;
    add(row.tab);
    for (int kind = 0; kind < std::ssize(m_kinds); ++kind) {
        // The row of portal 2 lies at 140, and select(2) moves `m_allRows` to -140 to bring it
        // into the window.
        row.cells.push_back(newCell(m_allRows, kind, PITCH * portal, UnitCell::SHOWS_SLOT));
        row.cells.back()->tapped = [this, kind] { release(kind, 1); };
    }
}

PortalUnitsContainer& PortalsContainer::unitsOf(int kind) const {
    return m_gui.portalUnits(m_kinds[kind].factory);
}

// The player can only edit the route of the selected portal.
void PortalsContainer::select(int portal) {
    m_selected = portal;
    m_routes._setOpenedWay(portal);
    tween(m_allRows, SELECT_FRAMES, {{&DisplayObject::y, -PITCH * portal}});
    refreshTabs();
}

// A tap on a start mark opens the menu for its portal, switches to that portal if the menu is
// already open, or closes the menu if the portal was selected already.
void PortalsContainer::startTapped(int portal) {
    if (!m_routes._getWaysAreShown()) {
        select(portal);
        m_openMenu(true);
    } else if (portal != m_selected) {
        select(portal);
    } else {
        m_openMenu(false);
    }
}

void PortalsContainer::onPanel(GuiCoordinator::Panel panel, bool open) {
    // The routes follow the panel, however it was opened or closed.
    if (panel == GuiCoordinator::PORTAL_CONTAINER) m_routes._setWaysAreShown(open);
}

void PortalsContainer::allocate(int kind, int count) {
    PortalUnitsContainer& units = unitsOf(kind);
    if (std::min(count, units._available()) <= 0) return;
    // Tested before the number changes: the card moves only when the first unit of a type is
    // assigned.
    if (units._allocated(m_selected) == 0) animateCard(kind, true);
    units._allocate(m_selected, count);
}

// Moves units from the selected portal back to the base, unless they were already sent to attack.
void PortalsContainer::release(int kind, int count) {
    PortalUnitsContainer& units = unitsOf(kind);
    const int there = m_sends.waiting(m_selected, m_kinds[kind].factory);
    if (std::min(count, there) <= 0) return;
    units._release(m_selected, std::min(count, there));
    // Tested after the number has changed: the card returns once the last unit of the type has
    // left the portal.
    if (units._allocated(m_selected) == 0) animateCard(kind, false);
}

// The card starts in the row that the units leave and fades out on its way to the other row.
void PortalsContainer::animateCard(int kind, bool up) {
    Clip& card = *m_cards[kind];
    card.moveTo({PITCH * kind + 2, up ? PITCH : 0});
    card.alpha = 1;
    card.visible = true;
    tween(card, CARD_FRAMES, {{&DisplayObject::y, up ? 0 : PITCH}, {&DisplayObject::alpha, 0}},
          {.ease = ease::exponentialOut, .done = [&card] { card.visible = false; }});
}

void PortalsContainer::holdType(int kind) {
    m_heldType = kind;
    m_swipe.moveTo({PITCH * kind, PITCH});
    m_hold._mouseDown();
}

void PortalsContainer::onRelease(PointerEvent&) {
    m_swipe._rollOut();
    // Any release on the stage arrives here, also one without a held icon.
    if (m_heldType < 0) return;
    // `m_hold.ended` reads `m_heldType`, so this must come before the reset.
    m_hold._mouseUp();
    m_heldType = NONE;
}

void PortalsContainer::refresh() {
    for (int kind = 0; kind < std::ssize(m_kinds); ++kind) {
        for (int portal = 0; portal < std::ssize(m_rows); ++portal)
            m_rows[portal]->cells[kind]->setCount(unitsOf(kind)._allocated(portal));
        // Assigned units leave the lower row at once, although the simulation still counts them as
        // waiting.
        m_homeCells[kind]->setCount(unitsOf(kind)._available());
    }
    refreshTabs();
}

void PortalsContainer::refreshTabs() {
    double top = 0;
    bool any = false;
    for (int portal = 0; portal < std::ssize(m_rows); ++portal) {
        Row& row = *m_rows[portal];
        const bool isReady = m_sends.isReady(portal);
        any |= isReady;
        row.tab.show(portal == m_selected, isReady);
        // Tabs are stacked by their heights, which are read after show() has set the picture.
        row.tab.y = top;
        top += row.tab.height() + TAB_GAP;
    }
    m_attack.setPortal(m_selected);
    const auto setEnabled = [](Button& button, bool isReady, const std::string& meaning) {
        button._setState(isReady ? READY : GREY);
        button.tooltip = isReady ? meaning : meaning + ": no units there";
    };
    setEnabled(m_attack, m_sends.isReady(m_selected), "Attack from this portal");
    setEnabled(m_attackAll, any, "Attack from all portals");
}

}  // namespace qor
