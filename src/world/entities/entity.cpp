/*
 * Ties the separate modules of a unit or tower into one object. The constructor only links the
 * modules to the entity and starts none of them, whereas a module added later is linked and
 * started in one step.
 */
#include "world/entities/entity.h"

#include <algorithm>

#include "world/config/entity_factory.h"
#include "world/core/owner.h"
#include "world/entities/fire.h"
#include "world/entities/hurt.h"
#include "world/entities/move.h"

namespace qor {

Entity::Entity(BaseEntityFactory& factory, Owner& owner, EntityParts parts)
    : m_factory(factory), m_owner(owner), m_world(owner._getLogicalWorld()), m_parts(std::move(parts)) {
    if (!m_parts.hurt) throw ArgumentError("entita nema hurtModule");
    m_parts.hurt->_setEntity(*this);
    for (const auto& module : m_parts.fire) module->_setEntity(*this);
    if (m_parts.move) m_parts.move->_setEntity(*this);
    m_parts.economic->_setEntity(*this);
    for (const auto& module : m_parts.extra) module->_setEntity(*this);
}

// Defined here because the header only forward-declares some module types, and unique_ptr needs
// the complete types to delete them.
Entity::~Entity() = default;

// The link must come before _init, which may use the entity. Don't call this while iterating over
// _getModules, since push_back can move the elements.
void Entity::_addModule(std::unique_ptr<IModule> module) {
    m_parts.extra.push_back(std::move(module));
    m_parts.extra.back()->_setEntity(*this);
    m_parts.extra.back()->_init();
}

// Keeps the order of first appearance: weapons with modes 0, 1, 0 give 0, 1.
std::vector<int> Entity::_getAllIndexes() const {
    std::vector<int> modes;
    for (const auto& weapon : m_parts.fire)
        if (std::find(modes.begin(), modes.end(), weapon->_getFireModeIndex()) == modes.end())
            modes.push_back(weapon->_getFireModeIndex());
    return modes;
}

int Entity::currentCanonAngle() const {
    for (const auto& weapon : m_parts.fire)
        if (weapon->_getFireModeIndex() == m_fireMode) return weapon->_getCanonAngle();
    return 0;
}

void Entity::_disableFire() {
    for (const auto& weapon : m_parts.fire) weapon->_dismiss();
}

}  // namespace qor
