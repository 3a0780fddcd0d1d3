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

// What the battle's configuration says of one type of tower or unit. Its parts are prototypes: every new
// entity gets copies, so that what upgrades and missions change in them reaches later entities alone.

// A tower type that can take another's place.
struct Upgrade : OrderedRecord {
    void own(Fields& fields) override;
    bool _isReady(const Entity& tower) const;  // for the upgrade that comes by itself

    std::string upgradeFactoryId;
    int time = 0;  // that the tower must have stood
    int gold = 0;
    int entityXP = 0;
    int playerXP = 0;
    int upgradeTime = 1;  // ticks of this battle, at least 1
};

struct ProductionInfo : OrderedRecord {
    void own(Fields& fields) override;

    int duration = 1;  // ticks of this battle
    int requiredGold = 0;
    std::vector<std::shared_ptr<Upgrade>> upgrades;
    std::shared_ptr<Upgrade> autoUpgrade;  // may be missing
    uint32_t buildBit = 0;                 // all of these must a tile have
    int portalDelay = 1;                   // until the next unit of a send may leave
    int entityLevel = 0;
    int maxAmount = -1;  // of the production group; -1 for any
    int slotsPerEntity = 1;
    std::string productionGroup = "megavec";
    std::string entityName;
    std::string infopanelText;
    int infoboxId = 0;
    std::vector<std::string> descriptions;
    std::vector<std::string> fireModesDescriptions;
};

struct GuiSettings : OrderedRecord {
    void own(Fields& fields) override;

    std::string controlPanelIconId;
    int itemType = 0;  // the tens name the group in the control panel
    std::string buildPlaceIconId;
    bool showInGui = true;
    bool lockedInGui = false;  // until an upgrade unlocks it
};

struct HurtModuleSettings : OrderedRecord {
    void own(Fields& fields) override;
    std::unique_ptr<HurtMBasic> create() const;

    std::shared_ptr<ArmorClass> armor = std::make_shared<ArmorClass>();
    std::shared_ptr<HealthClass> health = std::make_shared<HealthClass>();
    std::vector<std::string> immunities;  // words that an attacker needs to aim at it
};

struct FireModuleSettings : OrderedRecord {
    void own(Fields& fields) override;
    std::unique_ptr<FireMBasic> create() const;

    FireParts parts;
};

struct EconomicModuleSettings : OrderedRecord {
    void own(Fields& fields) override { fields(destroyReward, destroyRewardXP); }

    int destroyReward = 0;
    int destroyRewardXP = 0;
};

struct MoveModuleSettings : OrderedRecord {
    void own(Fields& fields) override;
    std::unique_ptr<MoveMBasic> create() const;

    std::shared_ptr<SpeedClass> speed = std::make_shared<SpeedClass>();
    bool flies = false;
    bool kamikaze = false;
};

// An extra module: its settings know how to make it.
struct ExtraModuleSettings : OrderedRecord {
    virtual std::unique_ptr<IModule> create() const = 0;
    virtual const char* factoryName() const = 0;

    std::shared_ptr<RangeBasic> range = std::make_shared<RangeBasic>(0, 0);
    int fireMode = GameConfig::USE_AURA_ALL_THE_TIME;
};
struct RepairModuleSettings : ExtraModuleSettings {
    void own(Fields& fields) override;
    std::unique_ptr<IModule> create() const override;
    const char* factoryName() const override { return "RepairModuleFactory"; }

    std::shared_ptr<BasicAim> aiming = std::make_shared<BasicAim>();
    int frequency = 1;
    int minHeal = 0, maxHeal = 0;
};
struct SpecEfModuleSettings : ExtraModuleSettings {
    void own(Fields& fields) override;
    std::unique_ptr<IModule> create() const override;
    const char* factoryName() const override { return "SpecEfPlacerModuleFactory"; }

    std::shared_ptr<ISpecialEffect> effect;
};
struct AnonymousModulePair : OrderedRecord {
    void own(Fields& fields) override;

    std::shared_ptr<ExtraModuleSettings> settings;
};

// A shape that no rule reads; the file has it.
struct CircleShapeDefinition : OrderedRecord {
    void own(Fields& fields) override { fields(density, friction, restitution, maskBits, groupId, radius); }

    float density = 1, friction = 0, restitution = 0;
    uint32_t maskBits = 0;
    int groupId = 0;
    float radius = 10;
};
struct PhysicalEntityDefinitionSettings : OrderedRecord {
    void own(Fields& fields) override { fields.required(shape); }

    std::shared_ptr<CircleShapeDefinition> shape = std::make_shared<CircleShapeDefinition>();
};

// How an entity looks and dies, by the names that the picture knows.
struct GraphicalDescriptionSettings : OrderedRecord {
    enum Kind { LAND_UNIT, AIR_UNIT, LAND_TOWER };

    void own(Fields& fields) override;

    std::string lookId;
    std::string buildAnimationId;
    int layer = 0;
    std::string destroyAnimationId;
    std::string destroySoundId;
    Kind kind = LAND_TOWER;
};

struct TowerFactorySettings : OrderedRecord {
    void own(Fields& fields) override;
    virtual const MoveModuleSettings* moveSettings() const { return nullptr; }  // of units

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
    EntityActionKeepers keepers;  // missions add to them
};

struct UnitFactorySettings : TowerFactorySettings {
    void own(Fields& fields) override;
    const MoveModuleSettings* moveSettings() const override { return move.get(); }

    std::shared_ptr<MoveModuleSettings> move = std::make_shared<MoveModuleSettings>();
};

}  // namespace qor
