/*
 * Holds weapon ranges and fire rates that bonuses can change. Each value has a `BonusManager` for
 * its basic value and bonuses, and keeps the result that `_setCurrentValue()` receives, so reading
 * it needs no calculation.
 */
#include "world/entities/range.h"

#include "base/config.h"
#include "world/entities/entity.h"

namespace qor {

void RangeKeeper::serialize(Fields& fields) {
    int basic = m_manager._getBasicValue();
    fields(basic, m_manager);
    if (fields.reading()) m_manager._setBasicValue(basic);
}

bool RangeAreaCircle::_isInRange(Point from, const Entity& entity) const {
    const Point at = entity._getLogicalPosition();
    const double dx = at.x - from.x, dy = at.y - from.y;
    const double max = m_max->_getActualValue();
    // A quick check, because most targets are far away.
    if (std::fabs(dx) > max || std::fabs(dy) > max) return false;
    const double distance = std::sqrt(dx * dx + dy * dy);
    // For a ring from 50 to 100, an offset of (60, 80) has distance 100 and is inside, while (30,
    // 30) is too close.
    return distance <= max && distance >= m_min->_getActualValue();
}

// Both areas share the same bonus object, so undoing it means removing it from both managers.
void RangeBasic::addMaxBonus(const std::shared_ptr<Bonus>& bonus) const {
    m_aim->_getMaxRangeKeeper()._getBonusManager()._addBonus(bonus);
    m_fire->_getMaxRangeKeeper()._getBonusManager()._addBonus(bonus);
}

BasicFireRate::BasicFireRate(int rate)
    : m_rate(rate), m_manager(std::make_shared<BonusManager>(rate, *this)) {
    _setCurrentValue(rate);
}

void BasicFireRate::serialize(Fields& fields) {
    fields(m_rate, m_manager);
    if (!fields.reading()) return;
    // The record may lack a manager. The user is set before the basic value, so that the manager
    // already knows whom to inform.
    if (!m_manager) m_manager = std::make_shared<BonusManager>();
    m_manager->_setBonusUser(*this);
    m_manager->_setBasicValue(m_rate);
}

void BasicFireRate::_setBasicRate(int rate) {
    m_rate = rate;
    m_manager->_setBasicValue(rate);
}

// `m_rate` keeps the unconverted value; only `m_actual` is in battle ticks.
void BasicFireRate::_setCurrentValue(int value) { m_actual = GameConfig::battleTicks(value); }

}  // namespace qor
