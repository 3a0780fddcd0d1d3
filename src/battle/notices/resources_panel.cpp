/*
 * Writes lives and income as soon as their signals fire, but lets the shown gold run after the
 * real amount. `onGold` only stores the target and plays a sound, while `updateGold` moves the
 * number and fades the alarm once a frame. The constructor reads the current values itself instead
 * of waiting for a first signal.
 */
#include "battle/notices/resources_panel.h"

#include <fmt/format.h>

#include "display/tween.h"
#include "sound/sound_names.h"

namespace qor {
namespace {

constexpr double SIZE = 12, INCOME_X = 140;
constexpr uint32_t GREEN = 0x57B64E, ORANGE = 0xFF8000, WHITE = 0xFFFFFF;
constexpr int PAYMENT_INTERVAL = 24;
constexpr int ALARM_FRAMES = 45;
constexpr int FEW_LIVES = 5;

}  // namespace

ResourcesPanel::ResourcesPanel(BattleGui& gui)
    : Component(CSSDatabase::_resourceCSS),
      m_sounds(gui.sounds),
      m_resources(gui.player._getResources()),
      m_lives(DISPLAY_FONT, SIZE, GREEN),
      m_gold(DISPLAY_FONT, SIZE, ORANGE),
      m_income(DISPLAY_FONT, SIZE, ORANGE) {
    tooltip = "Lives, coondies and income";
    addAt(m_livesAlarm, {0, 0});
    addAt(m_goldAlarm, {64, 0});
    m_livesAlarm.alpha = m_goldAlarm.alpha = 0;
    addAt(m_lives, {27, 3});
    addAt(m_gold, {91, 3});
    addAt(m_income, {INCOME_X, 3});

    ResourcesContainer& resources = gui.player._getResources();
    onLives(resources._lifes());
    onIncome(resources._income());
    // Matches the initial `m_shownGold` of 0. `updateGold` writes nothing while shown and target
    // are equal, so a start without gold relies on this text.
    m_gold.setText("0");
    m_targetGold = toInt32(resources._gold());
    resources._lifesChanged.add(*this, &ResourcesPanel::onLives);
    resources._goldChanged.add(*this, &ResourcesPanel::onGold);
    resources._incomeChanged.add(*this, &ResourcesPanel::onIncome);
    gui.stage._onEnterFrame.add(*this, &ResourcesPanel::updateGold);
}

void ResourcesPanel::onLives(int lives) {
    // `m_shownLives` starts at 0, so the constructor's call does not count as a loss and sounds no
    // siren.
    const bool lost = lives < m_shownLives;
    m_shownLives = lives;
    m_lives.setText(fmt::to_string(lives));
    m_lives.setColor(lives <= FEW_LIVES ? WHITE : GREEN);
    if (!lost) return;
    m_sounds._addSound(ExternalSoundDataNames::GUI_SIRENA);
    m_livesAlarm.alpha = 1;
    tween(m_livesAlarm, ALARM_FRAMES, {{&DisplayObject::alpha, lives <= FEW_LIVES ? 0.6 : 0}});
}

void ResourcesPanel::onIncome(double perTick) {
    // 0.5 a tick is shown as "+12".
    m_income.setText(fmt::format("+{:.3g}", perTick * PAYMENT_INTERVAL));
}

// Compares the amount with the displayed gold, so that the sound matches what the player sees.
void ResourcesPanel::onGold(double amount) {
    m_targetGold = toInt32(amount);
    if (amount > m_shownGold) m_sounds._addSound(ExternalSoundDataNames::GUI_PRIJEM_SUROVIN);
    if (amount < m_shownGold) m_sounds._addSound(ExternalSoundDataNames::GUI_STAVANIE_JEDNOTIEK);
}

// Moves the displayed gold gradually towards the real amount.
void ResourcesPanel::updateGold() {
    constexpr double ROUNDING_ERROR = 1e-6;
    const bool isMissing = m_resources._outcome() > ROUNDING_ERROR && m_resources._gold() < 1;
    // Once gold is no longer missing, the alarm fades by 1/45 a frame, so the texts stay white for
    // about 31 frames more.
    m_goldAlarm.alpha = isMissing ? 1 : std::max(0.0, m_goldAlarm.alpha - 1.0 / ALARM_FRAMES);
    for (TextField* const text : {&m_gold, &m_income})
        text->setColor(m_goldAlarm.alpha > 0.3 ? WHITE : ORANGE);
    if (m_shownGold == m_targetGold) return;
    // Covers a fifth of the distance each frame: from 0 to 100 it shows 20, then 36. A difference
    // below 5 divides to 0, and the number then jumps to the target.
    const int step = (m_targetGold - m_shownGold) / 5;
    m_shownGold = step == 0 ? m_targetGold : m_shownGold + step;
    m_gold.setText(fmt::to_string(m_shownGold));
    // Gold wider than 46 pixels pushes the income to the right.
    m_income.x = std::max<double>(INCOME_X, m_gold.x + m_gold.width() + 3);
}

}  // namespace qor
