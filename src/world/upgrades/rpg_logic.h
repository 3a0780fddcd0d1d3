#pragma once

#include "world/upgrades/rpg_records.h"

namespace qor {

class Player;

// One player's climb in a battle: experience reaches levels, levels give skill points, and these buy
// upgrades.
class RpgLogic {
public:
    RpgLogic(std::vector<std::shared_ptr<RpgUpgradeGroup>> groups,
             std::shared_ptr<LevelTemplatesKeeper> levels)
        : m_groups(std::move(groups)), m_levels(std::move(levels)) {}

    void _setPlayer(Player& player) { m_player = &player; }

    // Both are asked in every tick. One level at a time.
    void _checkNextLevel();
    void _checkUpgradeLocks();

    // Does nothing unless the item is its group's current one, unlocked, and can be paid.
    void _purchaseUpgrade(RpgUpgradeBacis& item);
    bool _canBuyUpgrade(const RpgUpgradeBacis& item) const;

    const std::vector<std::shared_ptr<RpgUpgradeGroup>>& _getUpgradeGroups() const { return m_groups; }
    RpgUpgradeGroup* _getUpgradeGroupById(const std::string& id) const;
    const std::shared_ptr<LevelTemplatesKeeper>& _getLevelTemplateKeepes() const { return m_levels; }
    const std::vector<const RpgUpgradeBacis*>& _getPurchasedUpgrades() const { return m_purchased; }

    int _getReachedXP() const;
    const RpgLevelTemplate* _getCurrentLevel() const;  // none before the first
    const RpgLevelTemplate* _getNextLevel() const;     // none after the last
    double _getExperienceProgress() const;             // from one to the other, 0 to 1

    SafeSignal<> _levelChanged;
    SafeSignal<const RpgUpgradeBacis&> _notEnoughtSkillPoints;  // or gold, or experience

private:
    std::vector<std::shared_ptr<RpgUpgradeGroup>> m_groups;
    std::shared_ptr<LevelTemplatesKeeper> m_levels;
    size_t m_reached = 0;  // levels
    std::vector<const RpgUpgradeBacis*> m_purchased;
    Player* m_player = nullptr;
};

}  // namespace qor
