/*
 * Maps the settings of towers and units to their stored fields, and creates the modules of new
 * entities from them. The serialize() methods serve both reading and writing, so the order of
 * their calls is the layout of the data. Some also convert durations or check names when they
 * read. The create() methods copy the objects that the settings point to, so a change to one
 * entity's modules reaches neither the settings nor other entities of the type.
 */
#include "world/config/settings.h"

#include <algorithm>

#include "base/amf/fields.h"
#include "world/config/battle_config.h"
#include "world/core/logical_world.h"
#include "world/core/player.h"
#include "world/entities/auras.h"

namespace qor {
namespace {

constexpr int PRODUCTION_VERSION = 2;

// Converts a stored duration from reference ticks (1/30 s) to battle ticks. Durations above 0 stay above 0.
int toBattleTicks(int ticks, const amf::Input& in) {
    // Without the flag, which readBattleConfig() sets, durations stay as they are stored.
    if (!in.convertTicks) return ticks;
    // The inner minimum is the lower bound: 1 for a positive duration, otherwise the duration
    // itself. If a stored 1 is scaled down to 0, the result is still 1, but a stored 0 isn't
    // raised to 1.
    return std::max(std::min(ticks, 1), GameConfig::battleTicks(ticks));
}

// Indexed by `flies`, so the name for ground routes must come first.
constexpr const char* ROUTE_NAMES[] = {"RouteClass", "RouteClassAir"};

// Must keep the order of GraphicalDescriptionSettings::Kind.
constexpr const char* GRAPHICAL_FACTORIES[] = {
    "factories.graphicalDescription.ExternalLandUnitGraphicalDescriptionFactory",
    "factories.graphicalDescription.ExternalAirUnitGraphicalDescriptionFactory",
    "factories.graphicalDescription.ExternalLandTowerGraphicalDescriptionFactory",
};

}  // namespace

void Upgrade::serialize(Fields& fields) {
    fields(upgradeFactoryId, time, gold, entityXP, playerXP, upgradeTime);
    // A stored duration of 0 becomes 1 here, whereas a build duration of 0 is left for
    // checkSettings() to reject.
    if (fields.reading()) upgradeTime = std::max(1, toBattleTicks(upgradeTime, *fields.reading()));
}

bool Upgrade::_isReady(const Entity& tower) const {
    const ResourcesContainer& resources = tower._getOwner()._getPlayer()._getResources();
    // Reaching a limit exactly is enough: with `time` 300, a tower qualifies from an age of 300
    // ticks. The gold is only compared here, not spent.
    return tower._canBeUpgraded() && tower._getWorld()._getCurrentTick() - tower._getFirstTick() >= time &&
           tower._getEconomicModule()._getExperiences() >= entityXP && resources._experiences() >= playerXP &&
           resources._gold() >= gold;
}

void ProductionInfo::serialize(Fields& fields) {
    const int version = fields.version(PRODUCTION_VERSION);
    fields(duration, requiredGold, upgrades);
    // The flag tells whether an automatic upgrade follows in the data. Writing derives it from the
    // pointer; reading replaces it with the stored value before the test below.
    bool upgradesItself = autoUpgrade != nullptr;
    fields(upgradesItself);
    if (upgradesItself) fields.required(autoUpgrade);
    fields(buildBit, portalDelay, entityLevel, maxAmount, slotsPerEntity, productionGroup, entityName,
           infopanelText, infoboxId, descriptions);
    // Version 1 data has no descriptions of the fire modes, so trying to read them would consume
    // the bytes of whatever comes next. Two fixed texts take their place.
    if (version == 1)
        fireModesDescriptions = {"mode 1", "mode 2"};
    else
        fields(fireModesDescriptions);
    if (const amf::Input* in = fields.reading())
        for (int* ticks : {&duration, &portalDelay}) *ticks = toBattleTicks(*ticks, *in);
}

void GuiSettings::serialize(Fields& fields) {
    fields(controlPanelIconId, itemType, buildPlaceIconId, showInGui, lockedInGui);
}

void HurtModuleSettings::serialize(Fields& fields) {
    fields.required(armor, health);
    fields(immunities);
}

std::unique_ptr<HurtMBasic> HurtModuleSettings::create() const {
    return std::make_unique<HurtMBasic>(amf::deepCopy(*armor), amf::deepCopy(*health), immunities);
}

void FireModuleSettings::serialize(Fields& fields) {
    fields.required(parts.range, parts.aiming, parts.fireRate, parts.attackFactory, parts.targets);
    fields(parts.fireMode, parts.rotationSpeed, parts.finishTargetFirst);
}

std::unique_ptr<FireMBasic> FireModuleSettings::create() const {
    // This copies plain values such as the fire mode, but the pointers still lead to the objects
    // of the settings. Each of them is therefore replaced below, and a new pointer in FireParts
    // would need a line here too.
    FireParts copy = parts;
    copy.range = amf::deepCopy(*parts.range);
    copy.aiming = amf::deepCopy(*parts.aiming);
    copy.fireRate = amf::deepCopy(*parts.fireRate);
    copy.attackFactory = amf::deepCopy(*parts.attackFactory);
    copy.targets = amf::deepCopy(*parts.targets);
    return std::make_unique<FireMBasic>(std::move(copy));
}

void MoveModuleSettings::serialize(Fields& fields) {
    fields.required(speed);
    fields.enumName(ROUTE_NAMES, flies);
    fields(kamikaze);
}

std::unique_ptr<MoveMBasic> MoveModuleSettings::create() const {
    auto route = flies ? std::make_unique<RouteClassAir>() : std::make_unique<RouteClass>();
    return std::make_unique<MoveMBasic>(amf::deepCopy(*speed), std::move(route), kamikaze);
}

void RepairModuleSettings::serialize(Fields& fields) {
    fields.required(range, aiming);
    // The maximum is stored before the minimum, the reverse of the order in which create() passes
    // them.
    fields(fireMode, frequency, maxHeal, minHeal);
}

std::unique_ptr<IModule> RepairModuleSettings::create() const {
    return std::make_unique<RepairModule>(minHeal, maxHeal, amf::deepCopy(*range), fireMode,
                                          amf::deepCopy(*aiming), frequency);
}

void SpecEfModuleSettings::serialize(Fields& fields) {
    fields.required(effect, range);
    fields(fireMode);
}

std::unique_ptr<IModule> SpecEfModuleSettings::create() const {
    return std::make_unique<SpecialEffectPlacerModule>(amf::deepCopy(*effect), amf::deepCopy(*range),
                                                       fireMode);
}

void AnonymousModulePair::serialize(Fields& fields) {
    // When writing, the name comes from the settings. When reading into a new object, it starts
    // empty and is replaced by the stored name.
    std::string factory = settings ? BATTLE_ALIAS + settings->factoryName() : "";
    fields(factory);
    fields.required(settings);
    // The class of the settings decides which module is created, so the stored name only has to
    // agree with it. For example, repair settings under the name of the special effect factory are
    // rejected.
    if (factory != BATTLE_ALIAS + settings->factoryName())
        throw DataError("'" + factory + "' doesn't create this kind of module");
}

void GraphicalDescriptionSettings::serialize(Fields& fields) {
    fields(lookId, buildAnimationId, layer, destroyAnimationId, destroySoundId);
    fields.enumName(GRAPHICAL_FACTORIES, kind);
}

void TowerFactorySettings::serialize(Fields& fields) {
    fields.required(gui, production);
    fields(factoryName);
    fields.required(hurt);
    fields(fire);
    fields.required(economic, physical, graphical);
    // `keepers` isn't stored with the type, so reading leaves it unchanged.
    fields(extraModules);
}

void UnitFactorySettings::serialize(Fields& fields) {
    // A unit is stored as a tower's fields followed by its movement, so the base class must go
    // first.
    TowerFactorySettings::serialize(fields);
    fields.required(move);
}

}  // namespace qor
