/*
 * Decides whether a side may build one more entity and keeps the counts for that decision. Towers
 * and units are counted separately, each by slots in total and by number in each production group.
 */
#include "world/core/limiter.h"

#include <algorithm>

#include "world/config/entity_factory.h"

namespace qor {

bool EntityLimiter::_canBuild(const BaseEntityFactory& factory) const {
    const ProductionInfo& info = factory._getProductionInfo();
    const Count& count = factory.isTowerFactory() ? m_towers : m_units;
    const int cap = factory.isTowerFactory() ? _getmaxTowers() : _getMaxUnits();
    // With a cap of 10 and 9 slots in use, an entity of 1 slot fits, but one of 2 slots doesn't.
    if (cap < count.total + info.slotsPerEntity) return false;
    const auto group = count.groups.find(info.productionGroup);
    // A group without an entry has had no entity yet and passes. A `maxAmount` of -1 means no
    // limit; with 3, the fourth entity is refused.
    return group == count.groups.end() || info.maxAmount == -1 || group->second < info.maxAmount;
}

void EntityLimiter::change(const BaseEntityFactory& factory, int by) {
    const ProductionInfo& info = factory._getProductionInfo();
    Count& count = factory.isTowerFactory() ? m_towers : m_units;
    if (by > 0)
        ++count.groups[info.productionGroup];
    else if (const auto group = count.groups.find(info.productionGroup); group != count.groups.end())
        group->second = std::max(0, group->second - 1);
    // An entity without slots still counts in its group, but the total stays the same and nobody
    // needs a signal.
    if (info.slotsPerEntity == 0) return;
    count.total += by * info.slotsPerEntity;
    factory.isTowerFactory() ? _signalTowersTotalChanged() : _signalUnitsTotalChanged();
}

}  // namespace qor
