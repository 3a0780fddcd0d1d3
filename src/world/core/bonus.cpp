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

void Bonus::write(amf::Output& out) const {
    out.writeInt(1);  // version
    out.writeInt(amount);
    out.writeBool(percentual);
    out.writeText(casterId);
    out.writeText(typeIdentifier);
    out.writeText(uniqueId);
}

void Bonus::read(amf::Input& in) {
    const int version = in.readInt();
    amount = in.readInt();
    percentual = in.readBool();
    if (version <= 0) return;
    casterId = in.readText();
    typeIdentifier = in.readText();
    uniqueId = in.readText();
}

void BonusManager::write(amf::Output& out) const {
    out.writeInt(m_version);
    out.writeObjects(m_percent);
    out.writeObjects(m_points);
}

void BonusManager::read(amf::Input& in) {
    m_version = in.readInt();
    m_percent = in.readObjects<Bonus>();
    m_points = in.readObjects<Bonus>();
    recount();
}

void BonusManager::_addBonus(std::shared_ptr<Bonus> bonus) {
    (bonus->percentual ? m_percent : m_points).push_back(std::move(bonus));
    recount();
}

void BonusManager::_removeBonus(const Bonus& bonus) {
    const auto same = [&](const auto& held) { return held.get() == &bonus; };
    if (std::erase_if(bonus.percentual ? m_percent : m_points, same)) recount();
}

void BonusManager::_setBasicValue(int value) {
    m_basic = value;
    recount();
}

void BonusManager::_setBonusUser(BonusUser& user) {
    m_user = &user;
    recount();
}

void BonusManager::recount() {
    if (!m_user) return;
    const double basic = m_basic;
    m_user->_setCurrentValue(toInt32(basic + basic * (sum(m_percent) / 100.0)) + sum(m_points));
}

void BonusKeeper::write(amf::Output& out) const {
    out.writeObjects(m_percent);
    out.writeObjects(m_points);
}

void BonusKeeper::read(amf::Input& in) {
    m_percent = in.readObjects<Bonus>();
    m_points = in.readObjects<Bonus>();
    recount();
}

int BonusKeeper::_applyBonusesOnValue(int value) const {
    return value + toInt32(std::ceil(value * (m_percentSum / 100.0))) + m_pointSum;
}

void BonusKeeper::_addBonus(std::shared_ptr<Bonus> bonus) {
    (bonus->percentual ? m_percent : m_points).push_back(std::move(bonus));
    recount();
}

void BonusKeeper::recount() {
    m_percentSum = sum(m_percent);
    m_pointSum = sum(m_points);
}

}  // namespace qor
