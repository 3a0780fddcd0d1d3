/*
 * Takes an entity's modules out of the per-tick lists and has the listed auras release it.
 */
#include "world/core/entity_keeper.h"

#include "world/entities/entity.h"

namespace qor {

void EntityKeeper::_removeEntity(Entity& entity) {
    std::erase(m_moving, entity._getMoveModule());
    for (const auto& weapon : entity._getFireModules()) _removeFireModule(*weapon);
    // Runs while the entity's own auras are still listed, so they are told to release it too.
    _removeFromAuraModules(entity);
    for (const auto& module : entity._getModules())
        if (const auto* aura = dynamic_cast<IAuraModule*>(module.get())) _removeAuraModule(*aura);
}

void EntityKeeper::_removeFromAuraModules(Entity& tower) {
    for (IAuraModule* aura : m_auras) aura->_removeAura(tower);
}

}  // namespace qor
