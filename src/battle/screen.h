#pragma once

#include "battle/boxes/info_boxes.h"
#include "battle/boxes/players_strip.h"
#include "battle/cursor/build_cursor.h"
#include "battle/field/battlefield.h"
#include "battle/field/minimap.h"
#include "battle/notices/chat.h"
#include "battle/notices/end_picture.h"
#include "battle/notices/options_menu.h"
#include "battle/notices/resources_panel.h"
#include "battle/panel/control_panel.h"
#include "battle/tutorial/tutorial.h"
#include "battle/upgrades/upgrade_center.h"

namespace qor {

// Contains the battlefield and all panels of a battle, and handles key presses.
class BattleScreen : public Container {
public:
    BattleScreen(BattleGui& gui, bool showTutorial);

private:
    void onKeyDown(KeyEvent& event);
    void closeTopPanel(bool isTyping);
    void onKeyUp(KeyEvent& event) { setScrolling(event, false); }
    void setScrolling(const KeyEvent& event, bool scrolls);
    void onPointerBlocked(bool isBlocked);
    void onPanelsHidden(bool hidden) {
        m_guiHolder.visible = m_optionsPanelHolder.visible = !hidden;
        m_emptyConsole.visible = hidden;
    }

    BattleGui& m_gui;
    Container m_gameStageHolder;     // the battlefield
    Container m_emptyConsole;        // shown while the panels are hidden
    Container m_guiHolder;           // the panels, which ignore the pointer while `pointerBlocked` is set
    Container m_optionsPanelHolder;  // the options menu, usable even while the panels ignore the pointer

    Battlefield m_battlefield{m_gui};
    RangeControler m_ranges{m_gui};
    CursorAnimator m_cursor{m_gui};
    ProductionInfoPanel m_productionInfo;
    ControlPanel m_controlPanel{m_gui, m_productionInfo};
    UpgradeCenterV2 m_upgrades{m_gui};
    ResourcesPanel m_resources{m_gui};
    Minimap m_minimap{m_gui};
    InfoBoxes m_boxes{m_gui};
    InstantMassanger m_chat{m_gui};
    std::unique_ptr<InfoBoxInGameProfile> m_players;  // null except in multiplayer battles
    std::unique_ptr<BasicTutorial> m_tutorial;        // null except in the tutorial level
    MiniOptions m_options{m_gui};
    EndPicture m_end{m_gui, m_chat.board()};
};

}  // namespace qor
