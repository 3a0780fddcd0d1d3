#include "battle/boxes/tower_box.h"

#include <fmt/format.h>

#include "lockstep/orders.h"
#include "world/config/entity_factory.h"

namespace qor {
namespace {

enum Look { ENABLED, DISABLED };
enum ModeLook { FIRST, FIRST_WAITS, SECOND, SECOND_WAITS };
constexpr int ABOUT_UNARMED = 4;  // of the descriptions

std::string at(const std::vector<std::string>& texts, int index) {
    return index >= 0 && index < static_cast<int>(texts.size()) ? texts[index] : std::string();
}

const ProductionInfo& infoOf(const Entity& tower) { return tower._getParentFactory()._getProductionInfo(); }

// Of all weapons that fire in the present mode.
std::string damageOf(const Entity& tower) {
    int least = INT_MAX, most = INT_MIN;
    for (const auto& weapon : tower._getFireModules()) {
        if (weapon->_getFireModeIndex() != tower._getCurrentFireModeIndex()) continue;
        least = std::min(least, weapon->_getAttackFactory()._getMinDamage());
        most = std::max(most, weapon->_getAttackFactory()._getMaxDamage());
    }
    if (least > most) return {};
    return least == most ? std::to_string(least) : fmt::format("{} - {}", least, most);
}

}  // namespace

void InfoBoxTower::Ear::follow(Entity& tower) {
    silence();
    tower._getHurtModule()._getHealthClass()._healthChanged.add(*this, &Ear::number);
    tower._getEconomicModule()._experiencesChanged.add(*this, &Ear::number);
    TowerGuiModel& buttons = tower._getGuiModel();
    for (Signal<>* changed : {&buttons._levelUpButtonEnabledChanged, &buttons._sellButtonEnabledChanged,
                              &buttons._toggleModeButtonEnabledChanged})
        changed->add(*this, &Ear::buttons);
}

InfoBoxTower::InfoBoxTower(BattleGui& gui)
    : m_gui(gui),
      m_levelUp(
          {{"Button_LevelUP_Enabled_Up", {}, "Button_LevelUP_Enabled_Down"}, {"Button_LevelUP_disabled"}},
          [this] { levelUp(); }),
      m_sell({{"Button_Sell_Up", {}, "Button_Sell_Down"}, {"Button_Sell_Down_Disabled"}}, [this] { sell(); }),
      m_mode({{"Button_Mode_1", {}, "Button_Mode_1_Held"},
              {"Button_Mode_InLoading"},
              {"Button_Mode_2", {}, "Button_Mode_2_Held"},
              {"Button_Mode_1_down"}},
             [this] { toggleMode(); }) {
    m_levelUp.x = m_mode.x = 400;
    m_levelUp.y = 32;
    m_sell.y = m_mode.y = 114;
    for (Button* button : {&m_levelUp, &m_sell, &m_mode}) add(*button);
    gui.reports._guiNotifActionFinished.add(*this, &InfoBoxTower::finished);
    gui.reports._guiNotifTowerDestroyed.add(*this, &InfoBoxTower::destroyed);
}

void InfoBoxTower::show(Entity& tower) {
    m_tower = &tower;
    m_toggling.clear();
    m_ear.follow(tower);
    _textTitle(infoOf(tower).entityName);
    _textTowerLevel(infoOf(tower).entityLevel + 1);
    _setIcon(tower._getParentFactory()._getSettings().gui->controlPanelIconId);
    _textArmor(
        fmt::format("{} %", -tower._getHurtModule()._getArmorClass()._getBonusKeeper()._getCurrentPerc()));
    for (Button* button : {&m_levelUp, &m_sell, &m_mode}) button->visible = m_gui.isMine(tower);
    refreshNumbers();
    refreshMode();
    refreshButtons();
    if (m_gui.isMine(tower)) m_gui._towerShowRangeAsked(tower);
}

void InfoBoxTower::clean() {
    if (!m_tower) return;
    if (m_gui.isMine(*m_tower)) m_gui._towerHideRangeAsked();
    m_ear.silence();
    m_tower = nullptr;
}

// Experience counts from the last rise to the next.
void InfoBoxTower::refreshNumbers() {
    const HealthClass& health = m_tower->_getHurtModule()._getHealthClass();
    _setHealth(health._getActualHitPoints(), health._getMaxHitPoints());
    const EconMBasic& economic = m_tower->_getEconomicModule();
    const int from = economic._getLastLevelExperiences(), now = economic._getExperiences();
    const auto& next = infoOf(*m_tower).autoUpgrade;
    _setExperience(now - from, (next ? next->entityXP : now) - from);
}

void InfoBoxTower::refreshMode() {
    _textDamage(damageOf(*m_tower));
    _textAboutTower(m_tower->_getFireModules().empty()
                        ? at(infoOf(*m_tower).descriptions, ABOUT_UNARMED)
                        : at(infoOf(*m_tower).fireModesDescriptions, m_tower->_getCurrentFireModeIndex()));
}

void InfoBoxTower::refreshButtons() {
    const TowerGuiModel& model = m_tower->_getGuiModel();
    m_levelUp._setState(model._getLevelUpButtonEnabled() ? ENABLED : DISABLED);
    m_sell._setState(model._getSellButtonEnabled() ? ENABLED : DISABLED);
    const bool first = m_tower->_getCurrentFireModeIndex() == 0;
    if (model._getToggleModeButtonEnabled())
        m_mode._setState(first ? FIRST : SECOND);
    else
        m_mode._setState(first ? SECOND_WAITS : FIRST_WAITS);
}

void InfoBoxTower::levelUp() {
    TowerGuiModel& model = m_tower->_getGuiModel();
    if (!model._getLevelUpButtonEnabled()) return;
    m_gui.order(OperationBuyUpgrade(*m_tower, 0, m_gui.newTransactionId()));
    // Until the tower has risen, or its price couldn't be paid.
    model._setLevelUpButtonEnabled(false);
    model._setAllButtonsDisabled(true);
    refreshButtons();
}

void InfoBoxTower::sell() {
    TowerGuiModel& model = m_tower->_getGuiModel();
    if (!model._getSellButtonEnabled()) return;
    m_gui.order(OperationSellEntity(*m_tower));
    model._setLevelUpButtonEnabled(false);
    model._setToggleModeButtonEnabled(false);
    model._setSellButtonEnabled(false);
    closed();
}

void InfoBoxTower::toggleMode() {
    TowerGuiModel& model = m_tower->_getGuiModel();
    if (!model._getToggleModeButtonEnabled() || !m_toggling.empty()) return;
    const int now = m_tower->_getCurrentFireModeIndex();
    std::vector<int> modes = m_tower->_getAllIndexes();
    std::sort(modes.begin(), modes.end());
    const auto other = std::find_if(modes.begin(), modes.end(), [now](int mode) { return mode != now; });
    m_toggling = m_gui.newTransactionId();
    model._setToggleModeButtonEnabled(false);
    m_gui.order(OperationTowerToggleMode(*m_tower, other == modes.end() ? now : *other, m_toggling));
    m_gui.sounds._addSound("Mode_switch");
}

void InfoBoxTower::finished(const std::shared_ptr<IGuiAction>& order) {
    if (!m_tower) return;
    const auto* const change = dynamic_cast<const IActionWithEntity*>(order.get());
    const auto* const upgrade = dynamic_cast<const IActionWithNewEntity*>(order.get());
    if (change && upgrade && &change->_getEntity() == m_tower && upgrade->_getNewEntity()) {
        show(*upgrade->_getNewEntity());
    } else if (!m_toggling.empty() && order->_getTransactionId() == m_toggling) {
        m_toggling.clear();
        refreshMode();
        refreshButtons();
        m_gui._toggleFireModeCompleted(*m_tower);
    }
}

void InfoBoxTower::destroyed(Entity& tower) {
    if (&tower == m_tower) closed();
}

}  // namespace qor
