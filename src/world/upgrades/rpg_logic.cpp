/*
 * Moves a player through levels and upgrades. Experience or another requirement completes a level,
 * whose rewards go into the player's resources, and a purchase takes its price from the same
 * resources. `m_reachedLevels` and each group's `currentIndex` mark the positions in the lists.
 * `_setPlayer` must be called before anything here that uses resources or the owner.
 */
#include "world/upgrades/rpg_logic.h"

#include <algorithm>

#include "world/core/logical_world.h"
#include "world/core/player.h"
#include "world/upgrades/effects.h"

namespace qor {

int RpgLogic::_getReachedXP() const { return m_player->_getResources()._experiences(); }

// `m_reachedLevels` is a count, so the current level is at the index before it and the next level
// is at the count itself.
const RpgLevelTemplate* RpgLogic::_getCurrentLevel() const {
    return m_reachedLevels > 0 ? m_levels->levels[m_reachedLevels - 1].get() : nullptr;
}

const RpgLevelTemplate* RpgLogic::_getNextLevel() const {
    return m_reachedLevels < m_levels->levels.size() ? m_levels->levels[m_reachedLevels].get() : nullptr;
}

double RpgLogic::_getExperienceProgress() const {
    const RpgLevelTemplate *const now = _getCurrentLevel(), *const next = _getNextLevel();
    if (!next) return 1;
    const double from = now ? now->xpRequirement->experience : 0;
    // With levels at 100 and 300 experience, 150 gives (150 - 100) / (300 - 100) = 0.25. A level
    // can also be reached without its experience, which would make the result negative, hence the
    // clamping.
    return std::clamp((_getReachedXP() - from) / (next->xpRequirement->experience - from), 0.0, 1.0);
}

void RpgLogic::_checkNextLevel() {
    const RpgLevelTemplate* next = _getNextLevel();
    if (!next || !next->_isCompleted(*this)) return;

    Owner& owner = m_player->_getOwner();
    owner._getCounter().levelsReached.push_back(owner._getLogicalWorld()._getCurrentTick());
    ResourcesContainer& resources = m_player->_getResources();
    for (const auto& reward : next->rewards) {
        resources._setSkillPoints(resources._skillPoints() + reward->skillPoints);
        resources._setGold(resources._gold() + reward->gold);
        resources._setLifes(resources._lifes() + reward->lives);
    }
    // Listeners are told last, so they find the new level and its rewards in place.
    ++m_reachedLevels;
    _levelChanged();
}

void RpgLogic::_checkUpgradeLocks() {
    for (const auto& group : m_groups) {
        RpgUpgradeBacis* item = group->_getCurrentUpgrade();
        if (!item || !item->locked) continue;
        // An upgrade without requirements stays locked, because `none_of` is true for an empty
        // list.
        if (std::none_of(item->requirements.begin(), item->requirements.end(),
                         [this](const auto& requirement) { return requirement->_isCompleted(*this); }))
            continue;
        item->locked = false;
        item->_lockChanged(item->groupId);
    }
}

RpgUpgradeGroup* RpgLogic::_getUpgradeGroupById(const std::string& id) const {
    for (const auto& group : m_groups)
        if (group->groupId == id) return group.get();
    return nullptr;
}

bool RpgLogic::_canBuyUpgrade(const RpgUpgradeBacis& item) const {
    const RpgPrice& price = *item.prices.front();
    const ResourcesContainer& resources = m_player->_getResources();
    return resources._skillPoints() >= price.skillPoints && resources._gold() >= price.gold &&
           resources._experiences() >= price.neededXP;
}

void RpgLogic::_purchaseUpgrade(RpgUpgradeBacis& item) {
    RpgUpgradeGroup* group = _getUpgradeGroupById(item.groupId);
    if (!group || group->_getCurrentUpgrade() != &item || item.locked) return;
    if (!_canBuyUpgrade(item)) {
        _notEnoughtSkillPoints(item);
        return;
    }
    ResourcesContainer& resources = m_player->_getResources();
    resources._setSkillPoints(resources._skillPoints() - item.prices.front()->skillPoints);
    resources._setGold(resources._gold() - item.prices.front()->gold);
    m_purchased.push_back(&item);
    // The index moves before the signal, so that listeners already see the group's next upgrade,
    // or null after the last one.
    ++group->currentIndex;
    group->_signalCurrentItemChanged(group->groupId);

    Owner& owner = m_player->_getOwner();
    LogicalWorld& world = owner._getLogicalWorld();
    // `effectOf` runs now, but the effect itself only in the next tick. The action holds the owner
    // by reference, so the owner must still exist then.
    for (const auto& pair : item.effects)
        world._addAction(
            actionOnce(world._getCurrentTick() + 1, [effect = effectOf(*pair), &owner] { effect(owner); }));
}

}  // namespace qor
