#pragma once

#include "battle/gui.h"
#include "battle/notices/alert_popup.h"
#include "gui/slider.h"

namespace qor {

// The options menu of a battle. It pauses a battle against the computer. In a multiplayer battle, the player
// can report the opponent's avatar here.
class MiniOptions : public Container {
public:
    explicit MiniOptions(BattleGui& gui);

    void _open();
    void _close();
    bool _isOpened() const { return m_panel.parent(); }

private:
    void askToLeave();
    void addReport();
    void askToReport();
    void onKey(KeyEvent& event);
    void onDecided(bool);

    BattleGui& m_gui;
    bool m_isBattleDecided = false;
    std::optional<FlagHold> m_pause, m_pointerBlock;
    ClipButton m_switch;
    Container m_panel;
    Own<Clip> m_sliders, m_texts;
    ClipButton m_exit, m_close;
    SliderConroler m_effects, m_music;
    Own<Container> m_report;  // null if the player can't report the opponent's avatar
    Own<AlertPopup> m_question;
};

}  // namespace qor
