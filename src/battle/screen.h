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

// Everything that is seen of a battle, in its layers, and the keys that move it.
class BattleScreen : public Container {
public:
    BattleScreen(BattleGui& gui, bool showTutorial);

private:
    void onKeyDown(KeyEvent& event);
    void onEscape(bool inField);
    void onKeyUp(KeyEvent& event) { scroll(event, false); }
    void scroll(const KeyEvent& event, bool goes);
    void onPointerBlocked(bool pointerBlocked);
    void onHidden(bool hidden) {
        m_guiHolder.visible = m_optionsPanelHolder.visible = !hidden;
        m_foot.visible = hidden;
    }

    BattleGui& m_gui;
    Container m_gameStageHolder;     // the battlefield
    Container m_foot;                // steel below it, where panels are hidden
    Container m_guiHolder;           // the panels, which may all be deaf
    Container m_optionsPanelHolder;  // the options menu, which never is

    // From bottom to top. The first three lie on the battlefield.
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
    std::unique_ptr<InfoBoxInGameProfile> m_players;  // between people
    std::unique_ptr<BasicTutorial> m_tutorial;        // in its level only
    MiniOptions m_options{m_gui};
    EndPicture m_end{m_gui, m_chat.board()};
};

}  // namespace qor
