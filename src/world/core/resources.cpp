/*
 * Holds the start values of a player's resources, pays the income and takes lives. The income
 * reaches m_income through the bonus manager, which works with integers: it is multiplied by
 * ECONOMIC_ACCURACY on the way in and divided by it in _setCurrentValue.
 */
#include "world/core/resources.h"

#include <algorithm>

#include "base/config.h"
#include "base/number.h"
#include "world/core/gui_notifier.h"

namespace qor {

ResourcesContainer::ResourcesContainer(int gold, int lives, double income)
    : m_gold(gold), m_lifes(lives), m_totalLifes(lives) {
    if (gold < 0) throw ArgumentError("initialGold failed condition < 0");
    m_incomeManager._setBasicValue(toInt32(income * GameConfig::ECONOMIC_ACCURACY));
    m_incomeManager._setBonusUser(*this);
}

void ResourcesContainer::_setCurrentValue(int value) {
    set(m_income, value / static_cast<double>(GameConfig::ECONOMIC_ACCURACY), _incomeChanged);
}

void ResourceLogic::_increaseResources() {
    const double amount = GameConfig::RESOURCE_ADD_FREQUENCY * m_resources._income() * GameConfig::GAME_SPEED;
    _addGold(amount);
    m_totalGoldMinded += amount;
}

void ResourceLogic::_removeLifes(int count) {
    const int lives = m_resources._lifes();
    // With 3 lives and a count of 5, only 3 are taken. A negative result would be ignored by
    // _setLifes, and the player would keep the 3 lives.
    m_resources._setLifes(lives - std::min(count, lives));
    if (m_resources._lifes() < 1) m_notifier._playerLost(m_player);
}

int ResourceLogic::_getTotalGoldMinded() const { return toInt32(m_totalGoldMinded); }

}  // namespace qor
