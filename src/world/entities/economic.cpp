/*
 * Books the rewards of combat: damage counts as experience for both the attacking entity and its
 * player, while a destroyed entity pays its gold and experience to the attacker's player alone.
 */
#include "world/entities/economic.h"

#include "world/core/owner.h"
#include "world/core/player.h"
#include "world/entities/entity.h"

namespace qor {

void EconMBasic::_acceptHitReward(int damage) {
    _setExperiances(m_experiences + damage);
    m_entity->_getOwner()._getPlayer()._getResourceLogic()._addExperiences(damage);
}

void EconMBasic::_sendDestroyReward(const EconMBasic& attacker) const {
    ResourceLogic& resources = attacker.m_entity->_getOwner()._getPlayer()._getResourceLogic();
    resources._addGold(m_destroyGold);
    resources._addExperiences(m_destroyExperience);
}

}  // namespace qor
