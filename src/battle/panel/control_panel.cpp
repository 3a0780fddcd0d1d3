#include "battle/panel/control_panel.h"

#include "sound/sound_names.h"

namespace qor {
namespace {

class MenuKey : public Button {
public:
    enum State { CLOSED, OPEN, DISABLED };

    MenuKey(const std::string& pictures, const std::string& glow, std::function<void()> onClick)
        : Button({{pictures + "_Normal"}, {pictures + "_Selected"}, {pictures + "_Disabled"}},
                 std::move(onClick)),
          m_glow(symbol(glow)) {
        add(*m_glow);
        MenuKey::refresh();
    }

private:
    void refresh() override {
        Button::refresh();
        takesPointer = _getState() != DISABLED;
        m_glow->visible = isOver();
    }

    Own<Clip> m_glow;
};

}  // namespace

// From the console's lower left corner.
ControlPanel::ControlPanel(BattleGui& gui)
    : Component(CSSDatabase::_controlPanelCSS), m_gui(gui), m_background(symbol("Background")) {
    m_background->y = -m_background->height();
    add(*m_background);
    const HumanPlayerSettings& level = gui.level;
    layOut(m_towers, "Tower_Button", "Gui_TowerButton", level.towersInGui, {929, -65}, {331, -141});
    layOut(m_units, "Unit_Button", "Gui_UnitButton", level.unitsInGui, {929, -127}, {331, -141});
    layOut(m_portals, "Portal_Button", "Gui_AttackButton", level.portalsInGui, {929, -173}, {509, -141});
    gui.panels._askedClose.add(*this, &ControlPanel::onAskedClose);
    gui._portalsMenuAsked.add(*this, &ControlPanel::onPortalsAsked);
}

void ControlPanel::layOut(Menu& menu, const std::string& pictures, const std::string& glow, bool offered,
                          Point key, Point content) {
    menu.key =
        make<MenuKey>(pictures, glow, [this, &menu] { view(menu, !m_gui.panels._isOpened(menu.panel)); });
    if (!offered) menu.key->_setState(MenuKey::DISABLED);
    menu.key->x = key.x;
    menu.key->y = key.y;
    add(*menu.key);
    menu.content.x = content.x;
    menu.content.y = content.y;
    menu.content.visible = false;
    add(menu.content);
}

void ControlPanel::view(Menu& menu, bool open) {
    if (menu.content.visible == open || menu.key->_getState() == MenuKey::DISABLED) return;
    menu.content.visible = open;
    menu.key->_setState(open ? MenuKey::OPEN : MenuKey::CLOSED);
    if (open) {
        m_gui.panels._opened(menu.panel);
        m_gui.sounds._addSound(ExternalSoundDataNames::GUI_TRIPLE_BUTTON);
    } else {
        m_gui.panels._closed(menu.panel);
    }
}

void ControlPanel::onAskedClose(GuiCoordinator::Panel panel) {
    for (Menu* const menu : {&m_towers, &m_units, &m_portals})
        if (menu->panel == panel) view(*menu, false);
}

}  // namespace qor
