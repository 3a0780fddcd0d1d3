#include "battle/screen.h"

#include "display/settings.h"

namespace qor {

BattleScreen::BattleScreen(BattleGui& gui, bool showTutorial) : m_gui(gui) {
    add(m_gameStageHolder);
    if (SettingsMaster::_gameStageShift._y > 0)
        addOwned(makeSymbol("Battle_Lintel"));  // it begins below that
    add(m_foot);
    add(m_guiHolder);
    add(m_optionsPanelHolder);
    add(m_end);
    m_gameStageHolder.y = SettingsMaster::_gameStageShift._y;
    m_gameStageHolder.add(m_battlefield);
    m_foot.visible = false;
    for (double top = m_gameStageHolder.y + gui.viewSize()._y; top < SettingsMaster::_screenHeight;) {
        Clip& steel = m_foot.addOwned(makeSymbol("Window_Foot"));
        steel.y = top;
        top += steel.localBounds().height;
    }

    m_guiHolder.add(m_controlPanel);
    m_guiHolder.add(m_upgrades);
    m_guiHolder.add(m_productionInfo);
    m_guiHolder.add(m_resources);
    m_guiHolder.add(m_minimap);
    m_guiHolder.add(m_boxes);
    m_guiHolder.add(m_chat);
    if (gui.isMultiplayer) {
        m_players = std::make_unique<InfoBoxInGameProfile>(gui);
        m_guiHolder.add(*m_players);
    }
    if (showTutorial) {
        m_tutorial = std::make_unique<BasicTutorial>(gui);
        m_guiHolder.add(*m_tutorial);
    }
    m_optionsPanelHolder.add(m_options);
    onPointerBlocked(false);
    gui.pointerBlocked.changed.add(*this, &BattleScreen::onPointerBlocked);
    gui.panels._hiddenChanged.add(*this, &BattleScreen::onHidden);

    gui.stage._keyDown.add(*this, &BattleScreen::onKeyDown);
    gui.stage._keyUp.add(*this, &BattleScreen::onKeyUp);
    const MapDefinition& map = gui.world._getMapLogic()._getMapDefinition();
    gui._minimapMoveCameraRequested(map.positionOf(gui.player._getMapPosition()).initialView());
}

// The chat needs the keys for itself.
void BattleScreen::onKeyDown(KeyEvent& event) {
    if (m_gui.panels._isOpened(GuiCoordinator::INSTANT_MESSENGER)) return;
    scroll(event, true);
    if (event.code == Key::ESCAPE) onEscape(&event.target != event.currentTarget);
    if (event.code == 'X' && !m_gui.paused)  // else it stands still unseen
        m_gui.panels._hide(!m_gui.panels._areHidden());
}

void BattleScreen::scroll(const KeyEvent& event, bool goes) {
    if (event.code == Key::LEFT || event.code == 'A') m_minimap._goLeft = goes;
    if (event.code == Key::RIGHT || event.code == 'D') m_minimap._goRight = goes;
}

// Closes what is open, from the top. Where nothing is, it shows the way out.
void BattleScreen::onEscape(bool inField) {
    if (m_options._isOpened())
        m_options._close();
    else if (m_tutorial && m_tutorial->_isOpened())
        m_tutorial->_close();
    else if (!m_gui.panels._closeAll() && !inField)
        m_options._open();
}

// Deaf panels still hide the battlefield from the pointer.
void BattleScreen::onPointerBlocked(bool pointerBlocked) {
    m_guiHolder.pointerEnabled = pointerBlocked;
    m_guiHolder.childrenPointerEnabled = !pointerBlocked;
}

}  // namespace qor
