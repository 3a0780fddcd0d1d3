/*
 * Builds a new entity from its type's settings: it creates the modules, joins them to the player's
 * owner and moves the entity into the world's reference dictionary, whose reference it returns.
 */
#include "world/config/entity_factory.h"

#include "world/core/logical_world.h"
#include "world/core/player.h"
#include "world/core/references.h"

namespace qor {

Entity& BaseEntityFactory::_createEntity() {
    EntityParts parts;
    parts.hurt = m_settings->hurt->create();
    for (const auto& weapon : m_settings->fire) parts.fire.push_back(weapon->create());
    parts.economic = std::make_unique<EconMBasic>(
        _getProductionInfo().requiredGold, _getProductionInfo().duration, m_settings->economic->destroyReward,
        m_settings->economic->destroyRewardXP);
    // A type with move settings gets no extra modules, even if its settings list some.
    if (const MoveModuleSettings* move = m_settings->moveSettings())
        parts.move = move->create();
    else
        for (const auto& module : m_settings->extraModules) parts.extra.push_back(module->settings->create());
    parts.keepers = m_settings->keepers;

    Owner& owner = m_player._getOwner();
    auto entity = std::make_unique<Entity>(*this, owner, std::move(parts));
    return owner._getLogicalWorld()._getReferencesDictionary()._addEntity(std::move(entity));
}

}  // namespace qor
