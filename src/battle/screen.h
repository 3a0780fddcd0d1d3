#pragma once

#include "battle/notices/resources_panel.h"
#include "battle/panel/control_panel.h"

namespace qor {

// Everything that is seen of a battle, in its layers.
class BattleScreen : public Container {
public:
    explicit BattleScreen(BattleGui& gui);

private:
    BattleGui& m_gui;
    Container m_gameStageHolder;     // the battlefield
    Container m_guiHolder;           // the panels, which may all be deaf
    Container m_optionsPanelHolder;  // the options menu, which never is

    // From bottom to top.
    ControlPanel m_controlPanel{m_gui};
    ResourcesPanel m_resources{m_gui};
};

}  // namespace qor
