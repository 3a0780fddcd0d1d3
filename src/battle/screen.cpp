/*
 * Stacks the battlefield, the panels, the options menu and the end picture, later ones in front,
 * and passes keys and pointer blocking on to them. The battlefield, panels and options menu have
 * separate holders, so the panels can ignore the pointer without affecting the other two. The
 * constructor fills the holders and sets the initial pointer state before it subscribes to changes
 * and keys.
 */
#include "battle/screen.h"

#include "display/settings.h"

namespace qor {

BattleScreen::BattleScreen(BattleGui& gui, bool showTutorial) : m_gui(gui) {
    add(m_gameStageHolder);
    if (SettingsMaster::_gameStageShift._y > 0)
        addOwned(makeSymbol("Battle_Lintel"));  // fills the space above the battlefield
    add(m_emptyConsole);
    add(m_guiHolder);
    add(m_optionsPanelHolder);
    add(m_end);
    m_gameStageHolder.y = SettingsMaster::_gameStageShift._y;
    m_gameStageHolder.add(m_battlefield);
    m_emptyConsole.visible = false;
    // Covers the strip below the battlefield. If it reaches from 500 to 600 and a picture is 40
    // high, pictures start at 500, 540 and 580, and the last one passes the screen's edge. If the
    // battlefield reaches the bottom, none is made.
    for (double top = m_gameStageHolder.y + gui.viewSize()._y; top < SettingsMaster::_screenHeight;) {
        Clip& steel = m_emptyConsole.addOwned(makeSymbol("Window_Foot"));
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
    gui.panels._hiddenChanged.add(*this, &BattleScreen::onPanelsHidden);

    gui.stage._keyDown.add(*this, &BattleScreen::onKeyDown);
    gui.stage._keyUp.add(*this, &BattleScreen::onKeyUp);
    const MapDefinition& map = gui.world._getMapLogic()._getMapDefinition();
    gui._minimapMoveCameraRequested(map.positionOf(gui.player._getMapPosition()).initialView());
}

void BattleScreen::onKeyDown(KeyEvent& event) {
    // Letters typed into a message, such as A, D or X, mustn't scroll the map or hide panels.
    // onKeyUp() skips this check, so a key released after the messenger opens still stops the
    // scrolling.
    if (m_gui.panels._isOpened(GuiCoordinator::INSTANT_MESSENGER)) return;
    setScrolling(event, true);
    // If the event's target isn't the object that listens, the key counts as typing: Escape can
    // then close panels but doesn't open the options menu.
    if (event.code == Key::ESCAPE) closeTopPanel(&event.target != event.currentTarget);
    // While a panel pauses the battle, panels can't be hidden: the battle would seem to hang.
    if (event.code == 'X' && !m_gui.paused) m_gui.panels._hide(!m_gui.panels._areHidden());
}

void BattleScreen::setScrolling(const KeyEvent& event, bool scrolls) {
    if (event.code == Key::LEFT || event.code == 'A') m_minimap._goLeft = scrolls;
    if (event.code == Key::RIGHT || event.code == 'D') m_minimap._goRight = scrolls;
}

// Closes the panel in front. If none is open, opens the options menu.
void BattleScreen::closeTopPanel(bool isTyping) {
    if (m_options._isOpened())
        m_options._close();
    else if (m_tutorial && m_tutorial->_isOpened())
        m_tutorial->_close();
    else if (!m_gui.panels._closeAll() && !isTyping)
        m_options._open();
}

// Blocked panels don't react to a click, but still keep it from reaching the battlefield behind them.
void BattleScreen::onPointerBlocked(bool isBlocked) {
    // The two flags are opposites: either the holder takes the pointer itself, or it leaves it to
    // the panels.
    m_guiHolder.pointerEnabled = isBlocked;
    m_guiHolder.childrenPointerEnabled = !isBlocked;
}

}  // namespace qor
