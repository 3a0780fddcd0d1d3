#pragma once

#include "world/upgrades/rpg_records.h"

namespace qor {

class Player;

// A player's progress in one battle. Experience leads to higher levels, levels give skill points, and skill
// points buy upgrades.
class RpgLogic {
public:
    RpgLogic(std::vector<std::shared_ptr<RpgUpgradeGroup>> groups,
             std::shared_ptr<LevelTemplatesKeeper> levels)
        : m_groups(std::move(groups)), m_levels(std::move(levels)) {}

    void _setPlayer(Player& player) { m_player = &player; }

    // The world calls both functions in every tick. A player rises by one level per tick at most.
    void _checkNextLevel();
    void _checkUpgradeLocks();

    // Does nothing unless the upgrade is the next one of its group, is unlocked and can be paid for.
    void _purchaseUpgrade(RpgUpgradeBacis& item);
    bool _canBuyUpgrade(const RpgUpgradeBacis& item) const;

    const std::vector<std::shared_ptr<RpgUpgradeGroup>>& _getUpgradeGroups() const { return m_groups; }
    RpgUpgradeGroup* _getUpgradeGroupById(const std::string& id) const;
    const std::shared_ptr<LevelTemplatesKeeper>& _getLevelTemplateKeepes() const { return m_levels; }
    const std::vector<const RpgUpgradeBacis*>& _getPurchasedUpgrades() const { return m_purchased; }

    int _getReachedXP() const;
    const RpgLevelTemplate* _getCurrentLevel() const;  // null before the first level
    const RpgLevelTemplate* _getNextLevel() const;     // null after the last level
    double _getExperienceProgress() const;             // towards the next level, 0 to 1

    SafeSignal<> _levelChanged;
    // Emitted when the player can't pay for an upgrade.
    SafeSignal<const RpgUpgradeBacis&> _notEnoughtSkillPoints;

private:
    std::vector<std::shared_ptr<RpgUpgradeGroup>> m_groups;
    std::shared_ptr<LevelTemplatesKeeper> m_levels;
    size_t m_reachedLevels = 0;
    std::vector<const RpgUpgradeBacis*> m_purchased;
    Player* m_player = nullptr;
};

}  // namespace qor
