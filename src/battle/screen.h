#pragma once

#include "battle/gui.h"
#include "battle/notices/resources_panel.h"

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

    ResourcesPanel m_resources;
};

}  // namespace qor
