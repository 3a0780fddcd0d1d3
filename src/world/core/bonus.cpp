/*
 * Stores percentage and fixed bonuses and applies their sums to values. BonusManager owns a basic
 * value and passes the result to its user after each change. BonusKeeper has no value of its own:
 * it caches both sums and applies them to the value that a caller passes.
 */
#include "world/core/bonus.h"

#include <algorithm>

#include "base/number.h"

namespace qor {
namespace {

int sum(const BonusList& list) {
    int total = 0;
    for (const auto& bonus : list) total += bonus->amount;
    return total;
}

}  // namespace

void Bonus::serialize(Fields& fields) {
    const int version = fields.version(1);
    fields(amount, percentual);
    // Version 0 data ends after `percentual`, so these texts keep their values.
    if (version > 0) fields(casterId, typeIdentifier, uniqueId);
}

void BonusManager::serialize(Fields& fields) {
    fields(m_version, m_percent, m_points);
    if (fields.reading()) recalculate();
}

void BonusManager::_addBonus(std::shared_ptr<Bonus> bonus) {
    (bonus->percentual ? m_percent : m_points).push_back(std::move(bonus));
    recalculate();
}

void BonusManager::_removeBonus(const Bonus& bonus) {
    const auto same = [&](const auto& held) { return held.get() == &bonus; };
    // Compares addresses, so an equal copy removes nothing. The flag selects the list to search,
    // so it mustn't change while the bonus is held.
    if (std::erase_if(bonus.percentual ? m_percent : m_points, same)) recalculate();
}

void BonusManager::_setBasicValue(int value) {
    m_basic = value;
    recalculate();
}

void BonusManager::_setBonusUser(BonusUser& user) {
    m_user = &user;
    recalculate();
}

void BonusManager::recalculate() {
    // Bonuses can arrive before there is a user; _setBonusUser() then makes up for the skipped
    // calculation.
    if (!m_user) return;
    const double basic = m_basic;
    // Fixed amounts are added after truncation: a basic value of 50 with 15 percent and 3 points
    // gives 57.5, then 57, then 60.
    m_user->_setCurrentValue(toInt32(basic + basic * (sum(m_percent) / 100.0)) + sum(m_points));
}

void BonusKeeper::serialize(Fields& fields) {
    fields(m_percent, m_points);
    if (fields.reading()) recalculate();
}

int BonusKeeper::_applyBonusesOnValue(int value) const {
    // Rounds only the percentage part, and upwards: 50 with 15 percent and 3 points gives 50 + 8 +
    // 3 = 61. With -15 percent, -7.5 becomes -7, so the result is 46.
    return value + toInt32(std::ceil(value * (m_percentSum / 100.0))) + m_pointSum;
}

void BonusKeeper::_addBonus(std::shared_ptr<Bonus> bonus) {
    (bonus->percentual ? m_percent : m_points).push_back(std::move(bonus));
    recalculate();
}

void BonusKeeper::recalculate() {
    m_percentSum = sum(m_percent);
    m_pointSum = sum(m_points);
}

}  // namespace qor
