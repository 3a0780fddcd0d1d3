/*
 * Fills the box for a finished tower and turns its three buttons into orders. `show` binds a
 * tower, `update` refreshes the values in each frame, and `clean` unbinds it. Orders don't take
 * effect at once, so each is remembered as a `PendingOrder`, and the notification of a finished or
 * cancelled action removes the entry with its transaction id. Meanwhile the `can...` methods read
 * this list to disable buttons and to choose the description. The list holds orders for different
 * towers, so it outlasts a change of selection.
 */
#include "battle/boxes/tower_box.h"

#include <fmt/format.h>

#include <algorithm>

#include "lockstep/orders.h"
#include "sound/sound_names.h"
#include "world/config/entity_factory.h"
#include "world/orders/tower_orders.h"

namespace qor {
namespace {

// The fire mode button adds SECOND_MODE to its state while the tower uses its second fire mode.
enum ButtonState { ENABLED, DISABLED, SECOND_MODE };
constexpr int UNARMED_DESCRIPTION = 4;  // index in `ProductionInfo::descriptions`

// Gives an empty text for an index outside the list, so a tower type with fewer texts than fire
// modes shows nothing instead of reading past the end.
std::string at(const std::vector<std::string>& texts, int index) {
    return index >= 0 && index < static_cast<int>(texts.size()) ? texts[index] : std::string();
}

const ProductionInfo& infoOf(const Entity& tower) { return tower._getParentFactory()._getProductionInfo(); }

// Merges the damage of several weapons into one range: 5 to 8 and 3 to 6 give "3 - 8". The range
// starts inverted, so the first weapon sets both ends, and a range without weapons is recognised
// by `lowest > highest` and gives an empty text.
struct Damage {
    void add(const AttackFactoryAbstract& weapon) {
        lowest = std::min(lowest, weapon._getMinDamage());
        highest = std::max(highest, weapon._getMaxDamage());
    }
    std::string text() const {
        if (lowest > highest) return {};
        return lowest == highest ? std::to_string(lowest) : fmt::format("{} - {}", lowest, highest);
    }

    int lowest = INT_MAX, highest = INT_MIN;
};

std::string damageOf(const Entity& tower) {
    Damage damage;
    for (const auto& weapon : tower._getFireModules())
        if (weapon->_getFireModeIndex() == tower._getCurrentFireModeIndex())
            damage.add(weapon->_getAttackFactory());
    return damage.text();
}

// Works on the factory's settings, because the next tower doesn't exist yet. Without a weapon for
// this fire mode, only the health is described.
std::string describeStrength(const TowerFactorySettings& next, int mode) {
    Damage damage;
    for (const auto& weapon : next.fire)
        if (weapon->parts.fireMode == mode) damage.add(*weapon->parts.attackFactory);
    const std::string health = fmt::format("health {}", next.hurt->health->_getMaxHitPoints());
    return damage.text().empty() ? health : fmt::format("damage {}, {}", damage.text(), health);
}

// Returns the lowest mode other than the current one, so modes 0 and 1 alternate. A tower with a
// single mode gets its current mode back, which `description` takes as having nothing to switch
// to.
int nextFireMode(const Entity& tower) {
    std::vector<int> modes = tower._getAllIndexes();
    std::erase(modes, tower._getCurrentFireModeIndex());
    return modes.empty() ? tower._getCurrentFireModeIndex() : *std::min_element(modes.begin(), modes.end());
}

// Returns the new tower that has replaced an upgraded tower on the same tile, or null.
Entity* successorOf(const Entity& tower) {
    for (Entity* standing : tower._getOwner()._getTowers())
        if (standing->_getGridTile() == tower._getGridTile()) return standing;
    return nullptr;
}

}  // namespace

// Each button lists its pictures in the order of `ButtonState`, so the two must be changed
// together. The mode button has a second pair for the second fire mode.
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
    for (Button* const button : {&m_levelUp, &m_sell, &m_mode}) {
        button->entered = [this, button] { m_pointed = button; };
        button->leave.add(*this, &InfoBoxTower::onLeave);
    }
    gui.stage._onEnterFrame.add(*this, &InfoBoxTower::update);
    // Both outcomes must remove the entry. If a cancelled upgrade stayed in the list, the tower's
    // buttons would remain disabled.
    gui.notifier._guiNotifActionFinished.add(*this, &InfoBoxTower::onOrderEnded);
    gui.notifier._guiNotifActionCanceled.add(*this, &InfoBoxTower::onOrderEnded);
}

// Returns the new order's transaction id.
std::string InfoBoxTower::addOrder(const Button& button) {
    return m_orders.emplace_back(PendingOrder{m_tower, &button, m_gui.newTransactionId()}).transaction;
}

void InfoBoxTower::onOrderEnded(const std::shared_ptr<IGuiAction>& order) {
    std::erase_if(m_orders,
                  [&](const PendingOrder& each) { return each.transaction == order->_getTransactionId(); });
}

// Returns the button of a pending order to sell or upgrade the displayed tower, or null.
const Button* InfoBoxTower::removingButton() const {
    // Orders to switch the fire mode are left out, because they keep the tower in place and
    // needn't block a sale or an upgrade.
    const auto order = std::ranges::find_if(m_orders, [this](const PendingOrder& each) {
        return each.tower == m_tower && each.button != &m_mode;
    });
    return order == m_orders.end() ? nullptr : order->button;
}

bool InfoBoxTower::canUpgrade() const {
    return canSell() && !m_tower->isBeingUpgraded() && !infoOf(*m_tower).upgrades.empty();
}

bool InfoBoxTower::canSwitch() const {
    // Stricter than `canSell`: any pending order for this tower blocks the switch, even another
    // switch. Otherwise two quick clicks would both work from the same current mode and order the
    // same target twice.
    return m_tower->_getFireModules().size() > 1 &&
           std::ranges::none_of(m_orders, [this](const PendingOrder& each) { return each.tower == m_tower; });
}

void InfoBoxTower::show(Entity& tower) {
    m_tower = &tower;
    visible = true;
    // Must precede the texts below. `refresh` returns early for an enemy tower, so without this
    // the previous tower's values would remain in the box.
    _clear();
    _textTitle(infoOf(tower).entityName);
    _setIcon(tower._getParentFactory()._getSettings().gui->controlPanelIconId);
    for (Button* button : {&m_levelUp, &m_sell, &m_mode}) button->visible = m_gui.isMine(tower);
    refresh();
    if (m_gui.isMine(tower)) m_gui._towerShowRangeAsked(tower);
}

void InfoBoxTower::clean() {
    visible = false;
    // The exchange clears the pointer and keeps the old value for the test, so a repeated call
    // finds null and doesn't ask to hide the range again.
    if (const Entity* const tower = std::exchange(m_tower, nullptr); tower && m_gui.isMine(*tower))
        m_gui._towerHideRangeAsked();
}

void InfoBoxTower::update() {
    if (!m_tower) return;
    // A tower that can't be used any more was either upgraded or lost. After an upgrade the box
    // moves on to the successor without closing; otherwise the owner of the box is told to close
    // it.
    if (m_tower->_getCanBeUsed())
        refresh();
    else if (Entity* const successor = successorOf(*m_tower))
        show(*successor);
    else
        closed();
}

void InfoBoxTower::refresh() {
    if (!m_gui.isMine(*m_tower)) return;  // the player only sees the name of an enemy tower
    // Levels are counted from 0 but shown from 1.
    _textTowerLevel(infoOf(*m_tower).entityLevel + 1);
    const HurtMBasic& hurt = m_tower->_getHurtModule();
    _setHealth(hurt._getHealthClass()._getActualHitPoints(), hurt._getHealthClass()._getMaxHitPoints());
    // The sign is flipped because armour is kept as a negative percentage: -20 is shown as "20 %".
    _textArmor(fmt::format("{} %", -hurt._getArmorClass()._getBonusKeeper()._getCurrentPerc()));

    // The experience bar shows the progress from the last level to the next automatic upgrade.
    const EconMBasic& economic = m_tower->_getEconomicModule();
    const int from = economic._getLastLevelExperiences(), now = economic._getExperiences();
    const auto& next = infoOf(*m_tower).autoUpgrade;
    // Both numbers count from the last level: with 100 there, 130 now and the next upgrade at 200,
    // the bar shows 30/100. Without an automatic upgrade the maximum equals the current value,
    // 30/30, so the bar is full.
    _setExperience(now - from, (next ? next->entityXP : now) - from);

    const int mode = m_tower->_getCurrentFireModeIndex();
    _textDamage(damageOf(*m_tower));
    _textAboutTower(description());

    m_levelUp._setState(canUpgrade() ? ENABLED : DISABLED);
    m_sell._setState(canSell() ? ENABLED : DISABLED);
    // Gives 0 or 1 in mode 0 and 2 or 3 in any other mode; the odd states are the disabled ones.
    m_mode._setState((mode == 0 ? 0 : SECOND_MODE) + (canSwitch() ? ENABLED : DISABLED));
}

// Returns a text about the button under the pointer, or else about the tower.
std::string InfoBoxTower::description() const {
    const ProductionInfo& info = infoOf(*m_tower);
    // A pending sale or upgrade takes precedence over the texts below, whichever button is under
    // the pointer.
    if (m_pointed && !canSell())
        return removingButton() == &m_sell ? "It is being sold." : "It is being raised.";
    if (m_pointed == &m_levelUp && canUpgrade()) return describeUpgrade();
    // Here no sale or upgrade is pending in the list, so `canUpgrade` failed either for lack of a
    // further level or because the tower is already being upgraded.
    if (m_pointed == &m_levelUp)
        return info.upgrades.empty() ? "It has the highest level." : "It is being raised.";
    if (m_pointed == &m_sell)
        return fmt::format("Sell it, for {} coondies.", toInt32(ActionSell::_getPrice(*m_tower)));
    const int mode = m_tower->_getCurrentFireModeIndex(), other = nextFireMode(*m_tower);
    if (m_pointed == &m_mode && other != mode)
        return "Let it fire the other way. " + at(info.fireModesDescriptions, other);
    return m_tower->_getFireModules().empty() ? at(info.descriptions, UNARMED_DESCRIPTION)
                                              : at(info.fireModesDescriptions, mode);
}

std::string InfoBoxTower::describeUpgrade() const {
    // `front` needs a non-empty list, which the caller has ensured with `canUpgrade`.
    const Upgrade& rise = *infoOf(*m_tower).upgrades.front();
    // One is added for counting from 0 and one for the next level: a tower shown as level 1 has
    // `entityLevel` 0 and is offered level 2.
    const int level = infoOf(*m_tower).entityLevel + 2;
    const int missing = rise.gold - toInt32(m_gui.player._getResources()._gold());
    if (missing > 0)
        return fmt::format("Level {} costs {} coondies: {} are missing.", level, rise.gold, missing);
    const BaseEntityFactory& next = *m_gui.player._getEntityFactoryByFactoryName(rise.upgradeFactoryId);
    return fmt::format("Raise it to level {}, for {} coondies: {}.", level, rise.gold,
                       describeStrength(next._getSettings(), m_tower->_getCurrentFireModeIndex()));
}

// An upgrade that the player can't afford would fail, but still prevent all automatic upgrades of the tower.
void InfoBoxTower::levelUp() {
    if (!canUpgrade()) return;
    const int price = infoOf(*m_tower).upgrades.front()->gold;
    if (!m_gui.player._getResourceLogic()._hasEnoughtGold(price)) {
        m_gui.notifier._guiCoordAskedWriteToConsole(
            fmt::format("Level {} costs {} coondies.", infoOf(*m_tower).entityLevel + 2, price));
        m_gui.sounds._addSound(ExternalSoundDataNames::ZAKAZ);
        return;
    }
    // `addOrder` runs before the order is sent, as its argument, so the entry already exists even
    // if the outcome is reported immediately.
    m_gui.order(OperationBuyUpgrade(*m_tower, 0, addOrder(m_levelUp)));
    refresh();
}

void InfoBoxTower::sell() {
    if (!canSell()) return;
    m_gui.order(OperationSellEntity(*m_tower));
    // Must come before `closed`, which leads to `clean` and resets `m_tower`; the entry would then
    // be recorded for no tower.
    addOrder(m_sell);
    closed();
}

void InfoBoxTower::toggleMode() {
    if (!canSwitch()) return;
    m_gui.order(OperationTowerToggleMode(*m_tower, nextFireMode(*m_tower), addOrder(m_mode)));
    refresh();
    m_gui.sounds._addSound(ExternalSoundDataNames::MODE_SWITCH);
}

}  // namespace qor
