#pragma once

#include <memory>
#include <string>
#include <vector>

#include "base/signal.h"
#include "world/core/bonus.h"

namespace qor {

class RpgLogic;

// A condition for buying an upgrade or reaching a level.
struct IRpgNeed : OrderedRecord {
    virtual bool _isCompleted(const RpgLogic& rpg) const = 0;
    virtual std::string _getDesctiprion() const = 0;
};
struct RpgNeedLevel : IRpgNeed {
    explicit RpgNeedLevel(int needed = 0) : level(needed) {}
    void serialize(Fields& fields) override { fields(level); }
    bool _isCompleted(const RpgLogic& rpg) const override;
    std::string _getDesctiprion() const override { return "Level " + std::to_string(level); }

    int level;
};
struct RpgNeedXP : IRpgNeed {
    explicit RpgNeedXP(int needed = 0) : experience(needed) {}
    void serialize(Fields& fields) override { fields(experience); }
    bool _isCompleted(const RpgLogic& rpg) const override;
    std::string _getDesctiprion() const override;

    int experience;
};
struct RpgNeedPurchasedItem : IRpgNeed {
    void serialize(Fields& fields) override { fields(groupId, itemId); }
    bool _isCompleted(const RpgLogic& rpg) const override;
    std::string _getDesctiprion() const override {
        return "you have to purchase an item to unlock this item";
    }

    std::string groupId;
    std::string itemId;
};

// A list of conditions that must all be fulfilled.
struct RpgRequirement : OrderedRecord {
    void serialize(Fields& fields) override { fields(needs); }
    bool _isCompleted(const RpgLogic& rpg) const;

    std::vector<std::shared_ptr<IRpgNeed>> needs;
};

struct RpgPrice : OrderedRecord {
    void serialize(Fields& fields) override { fields(gold, skillPoints, neededXP); }

    int gold = 0;
    int skillPoints = 0;
    int neededXP = 0;  // must be reached, but isn't spent
};

// Base class for the settings of an upgrade's effect.
struct IRpgSettings : OrderedRecord {};

// An effect of an upgrade.
struct RpgActionPair : OrderedRecord {
    RpgActionPair() = default;
    RpgActionPair(std::string action, std::shared_ptr<IRpgSettings> with)
        : actionClassAlias(std::move(action)), settings(std::move(with)) {}
    void serialize(Fields& fields) override;

    std::string actionClassAlias;
    std::shared_ptr<IRpgSettings> settings;
};

// An upgrade. It can be bought after all earlier upgrades of its group, if one of its requirements is
// fulfilled.
struct RpgUpgradeBacis : OrderedRecord {
    void serialize(Fields& fields) override;

    std::vector<std::shared_ptr<RpgRequirement>> requirements;
    std::vector<std::shared_ptr<RpgPrice>> prices;  // only the first price counts
    std::string iconId;
    std::string id;
    std::string groupId;
    std::vector<std::shared_ptr<RpgActionPair>> effects;
    std::string description;

    bool locked = true;
    SafeSignal<const std::string&> _lockChanged;  // the argument is the group's id
};

// Upgrades that must be bought one after the other.
struct RpgUpgradeGroup : OrderedRecord {
    enum Category { TOWER_UPGRADES = 1, UNIT_UPGRADES = 2 };

    void serialize(Fields& fields) override { fields(groupId, category, upgrades); }
    RpgUpgradeBacis* _getCurrentUpgrade() const;  // null if all are bought

    std::string groupId;
    int category = TOWER_UPGRADES;
    std::vector<std::shared_ptr<RpgUpgradeBacis>> upgrades;

    size_t currentIndex = 0;
    SafeSignal<const std::string&> _signalCurrentItemChanged;  // the argument is this group's id
};

struct RpgRewardBasic : OrderedRecord {
    void serialize(Fields& fields) override { fields(skillPoints, gold, lives, description); }

    int skillPoints = 0;
    int gold = 0;
    int lives = 0;
    std::string description;
};

struct RpgLevelTemplate : OrderedRecord {
    void serialize(Fields& fields) override;
    bool _isCompleted(const RpgLogic& rpg) const;

    std::shared_ptr<RpgNeedXP> xpRequirement = std::make_shared<RpgNeedXP>();
    // One of these is enough to reach the level, even without the experience.
    std::vector<std::shared_ptr<RpgRequirement>> otherRequirements;
    std::vector<std::shared_ptr<RpgRewardBasic>> rewards;
    int level = 0;
    std::string statusDescription;
};

struct LevelTemplatesKeeper : OrderedRecord {
    void serialize(Fields& fields) override { fields(levels); }

    std::vector<std::shared_ptr<RpgLevelTemplate>> levels;
};

void registerRpgAliases();

}  // namespace qor
