#pragma once

#include "battle/gui.h"
#include "display/bitmap.h"
#include "display/text_field.h"
#include "gui/component.h"

namespace qor {

// Shows the player's lives, gold and income. The icons for lives and gold are part of the control panel's
// background picture.
class ResourcesPanel : public Component {
public:
    explicit ResourcesPanel(BattleGui& gui);

private:
    void onLives(int lives);
    void onGold(double amount);
    void onIncome(double perTick);
    void updateGold();

    ISoundEngine& m_sounds;
    const ResourcesContainer& m_resources;
    FilledRectangle m_livesAlarm{58, 21, 0xC0E02010}, m_goldAlarm{114, 21, 0x58E02010};
    TextField m_lives, m_gold, m_income;
    int m_shownLives = 0, m_shownGold = 0, m_targetGold = 0;
};

}  // namespace qor
