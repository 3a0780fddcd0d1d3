#include "battle/screen.h"

#include "display/settings.h"

namespace qor {

BattleScreen::BattleScreen(BattleGui& gui, bool showTutorial) : m_gui(gui) {
    add(m_gameStageHolder);
    add(m_guiHolder);
    add(m_optionsPanelHolder);
    m_gameStageHolder.y = SettingsMaster::_gameStageShift._y;
    m_gameStageHolder.add(m_gui.picture._getStage());

    if (gui.level.portalsInGui) {
        m_portals = std::make_unique<PortalsContainer>(gui);
        m_controlPanel.portalsMenu().add(*m_portals);
    }
    m_guiHolder.add(m_controlPanel);
    m_guiHolder.add(m_upgrades);
    m_guiHolder.add(m_resources);
    m_guiHolder.add(m_boxes);
    if (showTutorial) {
        m_tutorial = std::make_unique<BasicTutorial>(gui);
        m_guiHolder.add(*m_tutorial);
    }
}

}  // namespace qor
