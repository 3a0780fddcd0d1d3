/*
 * Numbers sides, factories, entities and actions, each kind from 0 in its own list. An id is the
 * index in that list, so nothing may be erased or reordered. Peers get equal ids only if they add
 * things in the same order.
 */
#include "world/core/references.h"

#include "world/config/entity_factory.h"
#include "world/core/action.h"
#include "world/core/owner.h"
#include "world/core/player.h"
#include "world/entities/entity.h"

namespace qor {

ReferencesDictionary::ReferencesDictionary(const std::vector<Owner*>& owners) : m_owners(owners) {
    int side = 0;
    for (Owner* owner : owners) {
        owner->_setTxID(side++);
        for (BaseEntityFactory* factory : owner->_getPlayer()._getEntityFactories()) {
            // Numbering continues across sides: if the first has 3 factories, the second's start
            // at 3.
            factory->_setTxID(static_cast<int>(m_factories.size()));
            m_factories.push_back(factory);
        }
    }
}

ReferencesDictionary::~ReferencesDictionary() = default;

Entity& ReferencesDictionary::_addEntity(std::unique_ptr<Entity> entity) {
    entity->_setTxID(static_cast<int>(m_entities.size()));
    m_entities.push_back(std::move(entity));
    return *m_entities.back();
}

void ReferencesDictionary::_addAction(std::shared_ptr<ITxAction> action) {
    action->_setTxID(static_cast<int>(m_actions.size()));
    m_actions.push_back(std::move(action));
}

// Doesn't use find(), which returns a copy of the element, and a unique_ptr can't be copied.
Entity* ReferencesDictionary::_getEntity(int id) const {
    return id >= 0 && id < static_cast<int>(m_entities.size()) ? m_entities[id].get() : nullptr;
}

}  // namespace qor
