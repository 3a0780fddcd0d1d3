#pragma once

#include "battle/gui.h"
#include "display/bitmap.h"
#include "display/text_field.h"
#include "gui/component.h"

namespace qor {

// The player's lives, gold and income; their icons are part of the console. The gold counts towards its
// amount, also while the battle stands still.
class ResourcesPanel : public Component {
public:
    explicit ResourcesPanel(BattleGui& gui);

private:
    void onLives(int lives);
    void onGold(double amount);
    void onIncome(double perTick);
    void count();

    ISoundEngine& m_sounds;
    const ResourcesContainer& m_resources;
    FilledRectangle m_alarm{58, 21, 0xC0E02010}, m_shortage{114, 21, 0x58E02010};  // behind lives and gold
    TextField m_lives, m_gold, m_income;
    int m_livesShown = 0, m_goldShown = 0, m_goldNow = 0;
};

}  // namespace qor
