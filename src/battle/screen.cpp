#include "battle/screen.h"

#include "display/settings.h"

namespace qor {

BattleScreen::BattleScreen(BattleGui& gui) : m_gui(gui) {
    add(m_gameStageHolder);
    add(m_guiHolder);
    add(m_optionsPanelHolder);
    m_gameStageHolder.y = SettingsMaster::_gameStageShift._y;
    m_gameStageHolder.add(m_gui.picture._getStage());

    m_guiHolder.add(m_controlPanel);
    m_guiHolder.add(m_resources);
}

}  // namespace qor
