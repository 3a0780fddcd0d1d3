#include "battle/boxes/tower_box.h"

#include <fmt/format.h>

#include "lockstep/orders.h"
#include "sound/sound_names.h"
#include "world/config/entity_factory.h"

namespace qor {
namespace {

enum Look { ENABLED, DISABLED, SECOND_MODE };  // the second mode's two follow those of the first
constexpr int ABOUT_UNARMED = 4;               // of the descriptions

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

// What a tower was raised to stands where it stood.
Entity* successorOf(const Entity& tower) {
    for (Entity* standing : tower._getOwner()._getTowers())
        if (standing->_getGridTile() == tower._getGridTile()) return standing;
    return nullptr;
}

}  // namespace

InfoBoxTower::InfoBoxTower(BattleGui& gui)
    : m_gui(gui),
      m_levelUp(
          {{"Button_LevelUP_Enabled_Up", {}, "Button_LevelUP_Enabled_Down"}, {"Button_LevelUP_disabled"}},
          [this] { levelUp(); }),
      m_sell({{"Button_Sell_Up", {}, "Button_Sell_Down"}, {"Button_Sell_Down_Disabled"}}, [this] { sell(); }),
      m_mode({{"Button_Mode_1", {}, "Button_Mode_1_Held"},
              {"Button_Mode_1_down"},
              {"Button_Mode_2", {}, "Button_Mode_2_Held"},
              {"Button_Mode_InLoading"}},
             [this] { toggleMode(); }) {
    addAt(m_levelUp, {400, 32});
    addAt(m_sell, {0, 114});
    addAt(m_mode, {400, 114});
    gui.stage._onEnterFrame.add(*this, &InfoBoxTower::follow);
}

void InfoBoxTower::show(Entity& tower) {
    m_tower = &tower;
    visible = true;
    _textTitle(infoOf(tower).entityName);
    _textTowerLevel(infoOf(tower).entityLevel + 1);
    _setIcon(tower._getParentFactory()._getSettings().gui->controlPanelIconId);
    for (Button* button : {&m_levelUp, &m_sell, &m_mode}) button->visible = m_gui.isMine(tower);
    refresh();
    if (m_gui.isMine(tower)) m_gui._towerShowRangeAsked(tower);
}

void InfoBoxTower::clean() {
    visible = false;
    if (const Entity* const tower = std::exchange(m_tower, nullptr); tower && m_gui.isMine(*tower))
        m_gui._towerHideRangeAsked();
}

void InfoBoxTower::follow() {
    if (!m_tower) return;
    if (m_tower->_getCanBeUsed())
        refresh();
    else if (Entity* const successor = successorOf(*m_tower))
        show(*successor);
    else
        closed();
}

void InfoBoxTower::refresh() {
    const HurtMBasic& hurt = m_tower->_getHurtModule();
    _setHealth(hurt._getHealthClass()._getActualHitPoints(), hurt._getHealthClass()._getMaxHitPoints());
    _textArmor(fmt::format("{} %", -hurt._getArmorClass()._getBonusKeeper()._getCurrentPerc()));

    // Experience counts from the last rise to the next.
    const EconMBasic& economic = m_tower->_getEconomicModule();
    const int from = economic._getLastLevelExperiences(), now = economic._getExperiences();
    const auto& next = infoOf(*m_tower).autoUpgrade;
    _setExperience(now - from, (next ? next->entityXP : now) - from);

    const int mode = m_tower->_getCurrentFireModeIndex();
    _textDamage(damageOf(*m_tower));
    _textAboutTower(m_tower->_getFireModules().empty() ? at(infoOf(*m_tower).descriptions, ABOUT_UNARMED)
                                                       : at(infoOf(*m_tower).fireModesDescriptions, mode));

    const TowerGuiModel& model = m_tower->_getGuiModel();
    m_levelUp._setState(model._getLevelUpButtonEnabled() ? ENABLED : DISABLED);
    m_sell._setState(model._getSellButtonEnabled() ? ENABLED : DISABLED);
    m_mode._setState((mode == 0 ? 0 : SECOND_MODE) +
                     (model._getToggleModeButtonEnabled() ? ENABLED : DISABLED));
}

// An order that can't be paid would cost the tower its rises by experience.
void InfoBoxTower::levelUp() {
    if (!m_tower->_getGuiModel()._getLevelUpButtonEnabled()) return;
    const int price = infoOf(*m_tower).upgrades.front()->gold;
    if (!m_gui.player._getResourceLogic()._hasEnoughtGold(price)) {
        m_gui._chatMessageRecieved(
            "", fmt::format("Level {} costs {} coondies.", infoOf(*m_tower).entityLevel + 2, price));
        m_gui.sounds._addSound(ExternalSoundDataNames::ZAKAZ);
        return;
    }
    m_gui.order(OperationBuyUpgrade(*m_tower, 0, m_gui.newTransactionId()));
    m_tower->_getGuiModel()._setAllButtonsDisabled(true);  // until it has risen, or the gold was gone
    refresh();
}

void InfoBoxTower::sell() {
    if (!m_tower->_getGuiModel()._getSellButtonEnabled()) return;
    m_gui.order(OperationSellEntity(*m_tower));
    m_tower->_getGuiModel()._setAllButtonsDisabled(true);
    closed();
}

// To the lowest of the other modes.
void InfoBoxTower::toggleMode() {
    TowerGuiModel& model = m_tower->_getGuiModel();
    if (!model._getToggleModeButtonEnabled()) return;
    int wanted = m_tower->_getCurrentFireModeIndex();
    std::vector<int> modes = m_tower->_getAllIndexes();
    std::erase(modes, wanted);
    if (!modes.empty()) wanted = *std::min_element(modes.begin(), modes.end());
    m_gui.order(OperationTowerToggleMode(*m_tower, wanted, m_gui.newTransactionId()));
    model._setToggleModeButtonEnabled(false);  // until it is done
    refresh();
    m_gui.sounds._addSound(ExternalSoundDataNames::MODE_SWITCH);
}

}  // namespace qor
