#pragma once

#include "battle/gui.h"
#include "battle/notices/alert_popup.h"
#include "gui/slider.h"

namespace qor {

// The options in the battle: both volumes, and the way out. The battle halts while they are open.
class MiniOptions : public Container {
public:
    explicit MiniOptions(BattleGui& gui);

private:
    void open();
    void close();
    void askToLeave();
    void onKey(KeyEvent& event);

    BattleGui& m_gui;
    ClipButton m_switch;
    Container m_panel;
    Own<Clip> m_ground, m_sliders, m_texts;
    ClipButton m_exit, m_close;
    SliderConroler m_effects, m_music;
    Own<AlertPopup> m_question;
};

}  // namespace qor
