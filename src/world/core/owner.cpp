/*
 * Keeps the lists of a side's entities and the sends still running at each portal. The lists hold
 * plain pointers and don't own the entities.
 */
#include "world/core/owner.h"

#include <algorithm>

#include "base/log.h"
#include "world/config/entity_factory.h"
#include "world/entities/entity.h"

namespace qor {

static constexpr Logger logger("world.Owner");

bool Owner::isMakingLike(const BaseEntityFactory& type) const {
    const auto& begun = type.isTowerFactory() ? m_buildingTowers : m_unitsInProduction;
    return std::any_of(begun.begin(), begun.end(), [&](const Entity* entity) {
        return entity->_getParentFactory()._getPanelGroup() == type._getPanelGroup();
    });
}

void Owner::_addEntity(Entity& entity) { (entity.isTower() ? m_towers : m_units).push_back(&entity); }

// The entity must give the same answer to isTower() as when it was added, or the wrong list is
// searched and the fatal log is reached.
void Owner::_removeEntity(Entity& entity) {
    if (!std::erase(entity.isTower() ? m_towers : m_units, &entity))
        logger.fatal("{0} is not in {1} list", entity._getParentFactory()._getFactoryName(),
                     entity.isTower() ? "m_towers" : "m_units");
}

// Registered sends that end at ticks 100 and 160 give 160 until both are unregistered, then 0,
// which means no wait.
int Owner::_getFirstTickForPortalSending(int portalId) const {
    const auto sends = m_portalSends.find(portalId);
    return sends == m_portalSends.end() || sends->second.unfinishedGroups == 0 ? 0 : sends->second.finalTick;
}

// The latest send replaces finalTick, so sends must be registered in the order in which they end.
void Owner::_registerActionPortalSend(int portalId, int finalTick) {
    PortalSends& sends = m_portalSends[portalId];
    ++sends.unfinishedGroups;
    sends.finalTick = finalTick;
}

}  // namespace qor
