#pragma once

#include <memory>
#include <string>
#include <vector>

#include "base/signal.h"
#include "world/core/bonus.h"

namespace qor {

class RpgLogic;

// Something that a player must have reached.
struct IRpgNeed : OrderedRecord {
    virtual bool _isCompleted(const RpgLogic& rpg) const = 0;
    virtual std::string _getDesctiprion() const = 0;
};
struct RpgNeedLevel : IRpgNeed {
    explicit RpgNeedLevel(int needed = 0) : level(needed) {}
    void own(Fields& fields) override { fields(level); }
    bool _isCompleted(const RpgLogic& rpg) const override;
    std::string _getDesctiprion() const override { return "Level " + std::to_string(level); }

    int level;
};
struct RpgNeedXP : IRpgNeed {
    explicit RpgNeedXP(int needed = 0) : experience(needed) {}
    void own(Fields& fields) override { fields(experience); }
    bool _isCompleted(const RpgLogic& rpg) const override;
    std::string _getDesctiprion() const override;

    int experience;
};
struct RpgNeedPurchasedItem : IRpgNeed {
    void own(Fields& fields) override { fields(groupId, itemId); }
    bool _isCompleted(const RpgLogic& rpg) const override;
    std::string _getDesctiprion() const override {
        return "you have to purchase an item to unlock this item";
    }

    std::string groupId;
    std::string itemId;
};

// All of its needs together.
struct RpgRequirement : OrderedRecord {
    void own(Fields& fields) override { fields(needs); }
    bool _isCompleted(const RpgLogic& rpg) const;

    std::vector<std::shared_ptr<IRpgNeed>> needs;
};

struct RpgPrice : OrderedRecord {
    void own(Fields& fields) override { fields(gold, skillPoints, neededXP); }

    int gold = 0;
    int skillPoints = 0;
    int neededXP = 0;  // must be there, and isn't spent
};

// What an effect of an upgrade works with.
struct IRpgSettings : OrderedRecord {};

// An effect: the name of a world action, and its settings.
struct RpgActionPair : OrderedRecord {
    RpgActionPair() = default;
    RpgActionPair(std::string action, std::shared_ptr<IRpgSettings> with)
        : actionClassAlias(std::move(action)), settings(std::move(with)) {}
    void own(Fields& fields) override;

    std::string actionClassAlias;
    std::shared_ptr<IRpgSettings> settings;
};

// An upgrade that can be bought once it is its group's current one and one of its requirements is met.
struct RpgUpgradeBacis : OrderedRecord {
    void own(Fields& fields) override;

    std::vector<std::shared_ptr<RpgRequirement>> requirements;
    std::vector<std::shared_ptr<RpgPrice>> prices;  // the first is the price
    std::string iconId;
    std::string id;
    std::string groupId;
    std::vector<std::shared_ptr<RpgActionPair>> effects;
    std::string description;

    bool locked = true;
    SafeSignal<const std::string&> _lockChanged;  // with the group's id
};

// A chain of upgrades, offered one after the other.
struct RpgUpgradeGroup : OrderedRecord {
    enum Category { TOWER_UPGRADES = 1, UNIT_UPGRADES = 2 };

    void own(Fields& fields) override { fields(groupId, category, upgrades); }
    RpgUpgradeBacis* _getCurrentUpgrade() const;  // none when all are bought

    std::string groupId;
    int category = TOWER_UPGRADES;
    std::vector<std::shared_ptr<RpgUpgradeBacis>> upgrades;

    size_t currentIndex = 0;
    SafeSignal<const std::string&> _signalCurrentItemChanged;  // with the group's id
};

struct RpgRewardBasic : OrderedRecord {
    void own(Fields& fields) override { fields(skillPoints, gold, lives, description); }

    int skillPoints = 0;
    int gold = 0;
    int lives = 0;
    std::string description;
};

// A step of the ladder that experience climbs.
struct RpgLevelTemplate : OrderedRecord {
    void own(Fields& fields) override;
    bool _isCompleted(const RpgLogic& rpg) const;

    std::shared_ptr<RpgNeedXP> xpRequirement = std::make_shared<RpgNeedXP>();
    std::vector<std::shared_ptr<RpgRequirement>> otherRequirements;  // each does as well
    std::vector<std::shared_ptr<RpgRewardBasic>> rewards;
    int level = 0;
    std::string statusDescription;
};

struct LevelTemplatesKeeper : OrderedRecord {
    void own(Fields& fields) override { fields(levels); }

    std::vector<std::shared_ptr<RpgLevelTemplate>> levels;
};

void registerRpgAliases();

}  // namespace qor
