#pragma once

#include <memory>
#include <string>
#include <vector>

#include "base/config.h"
#include "world/core/action_keepers.h"
#include "world/entities/entity.h"
#include "world/entities/fire.h"
#include "world/entities/hurt.h"
#include "world/entities/move.h"

namespace qor {

// Replaces a tower with a tower of another type.
struct Upgrade : OrderedRecord {
    void serialize(Fields& fields) override;
    // Whether the tower fulfils the conditions of an automatic upgrade.
    bool _isReady(const Entity& tower) const;

    std::string upgradeFactoryId;
    int time = 0;  // minimum age of the tower, in ticks
    int gold = 0;
    int entityXP = 0;
    int playerXP = 0;
    int upgradeTime = 1;  // ticks, at least 1
};

struct ProductionInfo : OrderedRecord {
    void serialize(Fields& fields) override;

    int duration = 1;  // ticks
    int requiredGold = 0;
    std::vector<std::shared_ptr<Upgrade>> upgrades;
    std::shared_ptr<Upgrade> autoUpgrade;  // null if there is none
    uint32_t buildBit = 0;                 // the tower can only stand on tiles that have all these bits
    int portalDelay = 1;                   // ticks until the next unit can leave the portal
    int entityLevel = 0;
    int maxAmount = -1;  // how many entities of the production group a side may have at once; -1: no limit
    int slotsPerEntity = 1;
    std::string productionGroup = "megavec";
    std::string entityName;
    std::string infopanelText;
    int infoboxId = 0;
    std::vector<std::string> descriptions;
    std::vector<std::string> fireModesDescriptions;
};

struct GuiSettings : OrderedRecord {
    void serialize(Fields& fields) override;

    std::string controlPanelIconId;
    int itemType = 0;  // the tens digit is the group in the control panel
    std::string buildPlaceIconId;
    bool showInGui = true;
    bool lockedInGui = false;  // whether an upgrade must unlock this type first
};

struct HurtModuleSettings : OrderedRecord {
    void serialize(Fields& fields) override;
    std::unique_ptr<HurtMBasic> create() const;

    std::shared_ptr<ArmorClass> armor = std::make_shared<ArmorClass>();
    std::shared_ptr<HealthClass> health = std::make_shared<HealthClass>();
    // Only weapons that have all these attack types can aim at the entity.
    std::vector<std::string> immunities;
};

struct FireModuleSettings : OrderedRecord {
    void serialize(Fields& fields) override;
    std::unique_ptr<FireMBasic> create() const;

    FireParts parts;
};

struct EconomicModuleSettings : OrderedRecord {
    void serialize(Fields& fields) override { fields(destroyReward, destroyRewardXP); }

    int destroyReward = 0;
    int destroyRewardXP = 0;
};

struct MoveModuleSettings : OrderedRecord {
    void serialize(Fields& fields) override;
    std::unique_ptr<MoveMBasic> create() const;

    std::shared_ptr<SpeedClass> speed = std::make_shared<SpeedClass>();
    bool flies = false;
    bool kamikaze = false;
};

// Settings of an additional module of a tower, such as repairs.
struct ExtraModuleSettings : OrderedRecord {
    virtual std::unique_ptr<IModule> create() const = 0;
    virtual const char* factoryName() const = 0;

    std::shared_ptr<RangeBasic> range = std::make_shared<RangeBasic>(0, 0);
    int fireMode = GameConfig::USE_AURA_ALL_THE_TIME;
};
struct RepairModuleSettings : ExtraModuleSettings {
    void serialize(Fields& fields) override;
    std::unique_ptr<IModule> create() const override;
    const char* factoryName() const override { return "RepairModuleFactory"; }

    std::shared_ptr<BasicAim> aiming = std::make_shared<BasicAim>();
    int frequency = 1;
    int minHeal = 0, maxHeal = 0;
};
struct SpecEfModuleSettings : ExtraModuleSettings {
    void serialize(Fields& fields) override;
    std::unique_ptr<IModule> create() const override;
    const char* factoryName() const override { return "SpecEfPlacerModuleFactory"; }

    std::shared_ptr<ISpecialEffect> effect;
};
struct AnonymousModulePair : OrderedRecord {
    void serialize(Fields& fields) override;

    std::shared_ptr<ExtraModuleSettings> settings;
};

// A collision shape. Stored in configuration files, but not used.
struct CircleShapeDefinition : OrderedRecord {
    void serialize(Fields& fields) override {
        fields(density, friction, restitution, maskBits, groupId, radius);
    }

    float density = 1, friction = 0, restitution = 0;
    uint32_t maskBits = 0;
    int groupId = 0;
    float radius = 10;
};
struct PhysicalEntityDefinitionSettings : OrderedRecord {
    void serialize(Fields& fields) override { fields.required(shape); }

    std::shared_ptr<CircleShapeDefinition> shape = std::make_shared<CircleShapeDefinition>();
};

struct GraphicalDescriptionSettings : OrderedRecord {
    enum Kind { LAND_UNIT, AIR_UNIT, LAND_TOWER };

    void serialize(Fields& fields) override;

    std::string lookId;
    std::string buildAnimationId;
    int layer = 0;
    std::string destroyAnimationId;
    std::string destroySoundId;
    Kind kind = LAND_TOWER;
};

// The settings of one type of tower or unit, from which new entities copy their health, armour, weapons and
// speed.
struct TowerFactorySettings : OrderedRecord {
    void serialize(Fields& fields) override;
    virtual const MoveModuleSettings* moveSettings() const { return nullptr; }  // null for towers

    std::shared_ptr<GuiSettings> gui = std::make_shared<GuiSettings>();
    std::shared_ptr<ProductionInfo> production = std::make_shared<ProductionInfo>();
    std::string factoryName;
    std::shared_ptr<HurtModuleSettings> hurt = std::make_shared<HurtModuleSettings>();
    std::vector<std::shared_ptr<FireModuleSettings>> fire;
    std::shared_ptr<EconomicModuleSettings> economic = std::make_shared<EconomicModuleSettings>();
    std::shared_ptr<PhysicalEntityDefinitionSettings> physical =
        std::make_shared<PhysicalEntityDefinitionSettings>();
    std::shared_ptr<GraphicalDescriptionSettings> graphical =
        std::make_shared<GraphicalDescriptionSettings>();
    std::vector<std::shared_ptr<AnonymousModulePair>> extraModules;
    EntityActionKeepers keepers;  // mission actions triggered by entities of this type
};

struct UnitFactorySettings : TowerFactorySettings {
    void serialize(Fields& fields) override;
    const MoveModuleSettings* moveSettings() const override { return move.get(); }

    std::shared_ptr<MoveModuleSettings> move = std::make_shared<MoveModuleSettings>();
};

}  // namespace qor
