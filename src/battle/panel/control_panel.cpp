/*
 * Builds the bottom panel from three menus, each a toggle button with a content container that it
 * shows or hides. Button clicks, the portals menu and close requests from `m_gui.panels` all go
 * through `setOpen`, which keeps content, button state and coordinator in step. Towers and units
 * are filled by `addItems` with production groups, whose progress is polled every frame for the
 * bars on the buttons. The limiter's signals refresh the two counters.
 */
#include "battle/panel/control_panel.h"

#include <fmt/format.h>

#include "battle/panel/tower_group.h"
#include "battle/panel/unit_group.h"
#include "sound/sound_names.h"
#include "world/config/entity_factory.h"

namespace qor {
namespace {

constexpr uint32_t LIMIT_COLOR = 0xFFDC73, BLOCKED_COLOR = 0xFF3300;

constexpr Point PROGRESS{8, 53};

class MenuToggle : public Button {
public:
    // The values select among the picture sets given to `Button` below, so both must keep the same
    // order.
    enum State { CLOSED, OPEN, DISABLED };

    MenuToggle(const std::string& pictures, const std::string& glow, std::function<void()> onClick)
        : Button({{pictures + "_Normal", {}, pictures + "_Down"},
                  {pictures + "_Selected"},
                  {pictures + "_Disabled"}},
                 std::move(onClick)),
          m_glow(makeSymbol(glow)) {
        add(*m_glow);
        // A virtual call made while `Button` is being constructed can't reach this override, so
        // the glow and the cursor get their first state here.
        MenuToggle::refresh();
    }

private:
    void refresh() override {
        Button::refresh();
        handCursor = _getState() != DISABLED;
        // A disabled button doesn't glow, because `handCursor` is false for it.
        m_glow->visible = isOver() && handCursor;
    }

    Own<Clip> m_glow;
};

}  // namespace

// Positions are relative to the lower left corner of the panel's background picture.
ControlPanel::ControlPanel(BattleGui& gui, ProductionInfoPanel& info)
    : Component(CSSDatabase::_controlPanelCSS),
      m_gui(gui),
      m_limits(makeSymbol("Background_Popuplation_Limints")),
      m_towersLimit(DISPLAY_FONT, 14, LIMIT_COLOR),
      m_unitsLimit(DISPLAY_FONT, 14, LIMIT_COLOR) {
    Clip& background = addOwned(makeSymbol("Background"));
    background.y = -background.height();
    addOwnedAt(makeSymbol("Window_Foot"), {0, 0});  // fills the space below the panel
    const HumanPlayerSettings& level = gui.level;
    // The contents of towers and units have the same position and would cover each other if both
    // were open.
    createMenu(m_towers, "Tower_Button", "Gui_TowerButton", level.towersInGui, {929, -65}, {331, -141});
    createMenu(m_units, "Unit_Button", "Gui_UnitButton", level.unitsInGui, {929, -127}, {331, -141});
    createMenu(m_portals, "Portal_Button", "Gui_AttackButton", level.portalsInGui, {929, -173}, {509, -141});
    for (const auto& [menu, meaning] :
         {std::pair(&m_towers, "Towers"), {&m_units, "Units"}, {&m_portals, "Portals"}}) {
        // Relies on `createMenu` having disabled the buttons of menus that the level doesn't
        // offer.
        const bool isOffered = menu->button->_getState() != MenuToggle::DISABLED;
        menu->button->tooltip = std::string(meaning) + (isOffered ? "" : ": not in this mission");
    }
    // A menu that isn't offered gets no items, so its `groups` stay empty and its button has no
    // progress bar.
    if (level.towersInGui)
        addItems<TowerFactoryGroup>(m_towers, gui.player._getTowerFactories(), "Tower_Slot_With_Space", info);
    if (level.unitsInGui)
        addItems<UnitFactoryGroup>(m_units, gui.player._getUnitFactories(), "Unit_Slot_With_Space", info);
    if (level.portalsInGui) {
        m_portalsMenu =
            std::make_unique<PortalsContainer>(gui, [this](bool open) { setOpen(m_portals, open); });
        m_portals.content.add(*m_portalsMenu);
    }

    m_limits->visible = false;
    addAt(*m_limits, {681, -141});
    for (const auto& [text, top] : {std::pair(&m_towersLimit, 54), {&m_unitsLimit, 86}}) {
        text->setSize(93, 21);
        text->setAlign(TextField::Align::right);
        m_limits->addAt(*text, {140, double(top)});
    }
    addAt(m_tip, {0, -192});
    showLimits();
    gui.player._getLimiter()._signalTowersTotalChanged.add(*this, &ControlPanel::showLimits);
    gui.player._getLimiter()._signalUnitsTotalChanged.add(*this, &ControlPanel::showLimits);

    gui.stage._onEnterFrame.add(*this, &ControlPanel::showProgress);
    gui.panels._askedClose.add(*this, &ControlPanel::onAskedClose);
}

void ControlPanel::createMenu(Menu& menu, const std::string& pictures, const std::string& glow,
                              bool isOffered, Point buttonPosition, Point contentPosition) {
    // The callback keeps a reference to `menu`, so a `Menu` must stay at its address as long as
    // its button exists. Whether a click opens or closes is decided by the coordinator's record,
    // not by `content.visible`.
    menu.button = make<MenuToggle>(pictures, glow,
                                   [this, &menu] { setOpen(menu, !m_gui.panels._isOpened(menu.panel)); });
    if (!isOffered) menu.button->_setState(MenuToggle::DISABLED);
    addAt(*menu.button, buttonPosition);
    menu.content.visible = false;
    addAt(menu.content, contentPosition);
}

// The tens digit of an item's `itemType` is its group, the ones digit its position in the group.
template <class Group>
void ControlPanel::addItems(Menu& menu, const std::vector<std::unique_ptr<BaseEntityFactory>>& kinds,
                            const char* slot, ProductionInfoPanel& info) {
    constexpr int COLUMNS = 5, LINES = 2;
    for (int i = 0; i < COLUMNS * LINES; ++i)
        menu.content.addOwnedAt(makeSymbol(slot), ItemProduction::placeOf(i, COLUMNS));
    // Sorts by `itemType`. A multimap keeps kinds with equal numbers, in the order in which they
    // were inserted.
    std::multimap<int, BaseEntityFactory*> sorted;
    for (const auto& kind : kinds)
        if (kind->_getSettings().gui->showInGui)
            sorted.emplace(kind->_getSettings().gui->itemType, kind.get());
    // Going through `sorted` in order keeps the members of each group sorted as well.
    std::map<int, ProductionGroup::Kinds> groups;
    for (const auto& [number, kind] : sorted) groups[kind->_getPanelGroup()].push_back(kind);
    // Groups stand side by side without a gap: after a first group with 2 columns, the next starts
    // at 2 * 70 = 140.
    double right = 0;
    for (const auto& [number, members] : groups) {
        Group& group = menu.content.addOwned(make<Group>(m_gui, info, members));
        group.x = right;
        right += group.columns() * ItemProduction::PITCH;
        // Only a pointer for `showProgress`; the content container owns the group.
        menu.groups.push_back(&group);
    }
    menu.progress.name = "progress";
    menu.button->addAt(menu.progress, PROGRESS);
}

// Shows production progress on the buttons that open the menus, because the menus may be closed.
void ControlPanel::showProgress() {
    for (Menu* const menu : {&m_towers, &m_units}) {
        // An empty optional compares less than any value, so idle groups don't affect the maximum,
        // and the bar is hidden if all are idle. With groups at 40 and 65 percent, the bar is
        // scaled to 0.65 of its 75 pixels.
        std::optional<int> most;
        for (const ProductionGroup* const group : menu->groups) most = std::max(most, group->progress());
        menu->progress.visible = most.has_value();
        menu->progress.scaleX = most.value_or(0) / 100.0;
    }
}

void ControlPanel::showLimits() {
    const EntityLimiter& limiter = m_gui.player._getLimiter();
    m_towersLimit.setText(fmt::format("{}/{}", limiter._getCurrentTowersTotal(), limiter._getmaxTowers()));
    m_unitsLimit.setText(fmt::format("{}/{}", limiter._getCurrentUnitsTotal(), limiter._getMaxUnits()));
    const auto updateColor = [&](TextField& text, const auto& kinds) {
        // One kind that is unlocked but no longer fits the limit is enough to colour the counter.
        // Locked kinds don't count, since the player couldn't order them anyway.
        const bool isBlocked = std::any_of(kinds.begin(), kinds.end(), [&](const auto& kind) {
            return kind->_canBeOrdered() && !limiter._canBuild(*kind);
        });
        text.setColor(isBlocked ? BLOCKED_COLOR : LIMIT_COLOR);
    };
    updateColor(m_towersLimit, m_gui.player._getTowerFactories());
    updateColor(m_unitsLimit, m_gui.player._getUnitFactories());
}

void ControlPanel::setOpen(Menu& menu, bool open) {
    // Makes repeated requests harmless. The content's visibility changes before the coordinator is
    // told, so a request for the same state that arrives during that call ends here.
    if (menu.content.visible == open || menu.button->_getState() == MenuToggle::DISABLED) return;
    menu.content.visible = open;
    menu.button->_setState(open ? MenuToggle::OPEN : MenuToggle::CLOSED);
    // The portals menu doesn't show the limits.
    m_limits->visible = m_towers.content.visible || m_units.content.visible;
    if (open) {
        m_gui.panels._opened(menu.panel);
        m_gui.sounds._addSound(ExternalSoundDataNames::GUI_TRIPLE_BUTTON);
    } else {
        if (&menu == &m_towers) m_gui._cursorDeativationRequired();
        m_gui.panels._closed(menu.panel);
    }
}

void ControlPanel::onAskedClose(GuiCoordinator::Panel panel) {
    // A request for a panel that isn't one of these three has no effect here.
    for (Menu* const menu : {&m_towers, &m_units, &m_portals})
        if (menu->panel == panel) setOpen(*menu, false);
}

}  // namespace qor
