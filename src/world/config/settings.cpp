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

// Files count in ticks at the reference speed. What takes time there takes at least a tick.
int readTicks(amf::Input& in) {
    const int ticks = in.readInt();
    if (!in.convertTicks) return ticks;
    return std::max(std::min(ticks, 1), GameConfig::battleTicks(ticks));
}

constexpr const char* ROUTE_NAMES[] = {"RouteClass", "RouteClassAir"};

constexpr const char* GRAPHICAL_FACTORIES[] = {
    "factories.graphicalDescription.ExternalLandUnitGraphicalDescriptionFactory",
    "factories.graphicalDescription.ExternalAirUnitGraphicalDescriptionFactory",
    "factories.graphicalDescription.ExternalLandTowerGraphicalDescriptionFactory",
};

// The place of a name in a table; whatever stands in no table can't be made.
template <size_t size>
int placeOf(const std::string& name, const char* const (&names)[size]) {
    const auto found = std::find(std::begin(names), std::end(names), name);
    if (found == std::end(names)) throw DataError("there is no '" + name + "'");
    return static_cast<int>(found - std::begin(names));
}

}  // namespace

void Upgrade::write(amf::Output& out) const {
    out.writeText(upgradeFactoryId);
    for (const int value : {time, gold, entityXP, playerXP, upgradeTime}) out.writeInt(value);
}

void Upgrade::read(amf::Input& in) {
    upgradeFactoryId = in.readText();
    for (int* value : {&time, &gold, &entityXP, &playerXP}) *value = in.readInt();
    upgradeTime = std::max(1, readTicks(in));
}

bool Upgrade::_isReady(const Entity& tower) const {
    const ResourcesContainer& resources = tower._getOwner()._getPlayer()._getResources();
    return tower._canBeUpgraded() && tower._getWorld()._getCurrentTick() - tower._getFirstTick() >= time &&
           tower._getEconomicModule()._getExperiences() >= entityXP && resources._experiences() >= playerXP &&
           resources._gold() >= gold;
}

void ProductionInfo::write(amf::Output& out) const {
    out.writeInt(PRODUCTION_VERSION);
    out.writeInt(duration);
    out.writeInt(requiredGold);
    out.writeObjects(upgrades);
    out.writeBool(autoUpgrade != nullptr);
    if (autoUpgrade) out.writeObject(autoUpgrade);
    out.writeUint(buildBit);
    out.writeInt(portalDelay);
    out.writeInt(entityLevel);
    out.writeInt(maxAmount);
    out.writeInt(slotsPerEntity);
    out.writeText(productionGroup);
    out.writeText(entityName);
    out.writeText(infopanelText);
    out.writeInt(infoboxId);
    _serializeVectorOfStrings(descriptions, out);
    _serializeVectorOfStrings(fireModesDescriptions, out);
}

void ProductionInfo::read(amf::Input& in) {
    const int version = in.readInt();
    duration = readTicks(in);
    requiredGold = in.readInt();
    upgrades = in.readObjects<Upgrade>();
    if (in.readBool()) autoUpgrade = in.readObject<Upgrade>();
    buildBit = in.readUint();
    portalDelay = readTicks(in);
    entityLevel = in.readInt();
    maxAmount = in.readInt();
    slotsPerEntity = in.readInt();
    productionGroup = in.readText();
    entityName = in.readText();
    infopanelText = in.readText();
    infoboxId = in.readInt();
    descriptions = _deserializeVectorOfStrings(in);
    fireModesDescriptions =
        version == 1 ? std::vector<std::string>{"mode 1", "mode 2"} : _deserializeVectorOfStrings(in);
}

void GuiSettings::write(amf::Output& out) const {
    out.writeText(controlPanelIconId);
    out.writeInt(itemType);
    out.writeText(buildPlaceIconId);
    out.writeBool(showInGui);
    out.writeBool(lockedInGui);
}

void GuiSettings::read(amf::Input& in) {
    controlPanelIconId = in.readText();
    itemType = in.readInt();
    buildPlaceIconId = in.readText();
    showInGui = in.readBool();
    lockedInGui = in.readBool();
}

void HurtModuleSettings::write(amf::Output& out) const {
    out.writeObject(armor);
    out.writeObject(health);
    _serializeVectorOfStrings(immunities, out);
}

void HurtModuleSettings::read(amf::Input& in) {
    armor = in.readObject<ArmorClass>();
    health = in.readObject<HealthClass>();
    immunities = _deserializeVectorOfStrings(in);
}

std::unique_ptr<HurtMBasic> HurtModuleSettings::create() const {
    return std::make_unique<HurtMBasic>(amf::copy(*armor), amf::copy(*health), immunities);
}

void FireModuleSettings::write(amf::Output& out) const {
    out.writeObject(parts.range);
    out.writeObject(parts.aiming);
    out.writeObject(parts.fireRate);
    out.writeObject(parts.attackFactory);
    out.writeObject(parts.targets);
    out.writeInt(parts.fireMode);
    out.writeInt(parts.rotationSpeed);
    out.writeBool(parts.finishTargetFirst);
}

void FireModuleSettings::read(amf::Input& in) {
    parts.range = in.readObject<RangeBasic>();
    parts.aiming = in.readObject<BasicAim>();
    parts.fireRate = in.readObject<BasicFireRate>();
    parts.attackFactory = in.readObject<AttackFactoryAbstract>();
    parts.targets = in.readObject<TargetSettings>();
    parts.fireMode = in.readInt();
    parts.rotationSpeed = in.readInt();
    parts.finishTargetFirst = in.readBool();
}

std::unique_ptr<FireMBasic> FireModuleSettings::create() const {
    FireParts copy = parts;
    copy.range = amf::copy(*parts.range);
    copy.aiming = amf::copy(*parts.aiming);
    copy.fireRate = amf::copy(*parts.fireRate);
    copy.attackFactory = amf::copy(*parts.attackFactory);
    copy.targets = amf::copy(*parts.targets);
    return std::make_unique<FireMBasic>(std::move(copy));
}

void EconomicModuleSettings::write(amf::Output& out) const {
    out.writeInt(destroyReward);
    out.writeInt(destroyRewardXP);
}

void EconomicModuleSettings::read(amf::Input& in) {
    destroyReward = in.readInt();
    destroyRewardXP = in.readInt();
}

void MoveModuleSettings::write(amf::Output& out) const {
    out.writeObject(speed);
    out.writeText(ROUTE_NAMES[flies]);
    out.writeBool(kamikaze);
}

void MoveModuleSettings::read(amf::Input& in) {
    speed = in.readObject<SpeedClass>();
    flies = placeOf(in.readText(), ROUTE_NAMES) == 1;
    kamikaze = in.readBool();
}

std::unique_ptr<MoveMBasic> MoveModuleSettings::create() const {
    auto route = flies ? std::make_unique<RouteClassAir>() : std::make_unique<RouteClass>();
    return std::make_unique<MoveMBasic>(amf::copy(*speed), std::move(route), kamikaze);
}

void RepairModuleSettings::write(amf::Output& out) const {
    out.writeObject(range);
    out.writeObject(aiming);
    for (const int value : {fireMode, frequency, maxHeal, minHeal}) out.writeInt(value);
}

void RepairModuleSettings::read(amf::Input& in) {
    range = in.readObject<RangeBasic>();
    aiming = in.readObject<BasicAim>();
    for (int* value : {&fireMode, &frequency, &maxHeal, &minHeal}) *value = in.readInt();
}

std::unique_ptr<IModule> RepairModuleSettings::create() const {
    return std::make_unique<RepairModule>(minHeal, maxHeal, amf::copy(*range), fireMode, amf::copy(*aiming),
                                          frequency);
}

void SpecEfModuleSettings::write(amf::Output& out) const {
    out.writeObject(effect);
    out.writeObject(range);
    out.writeInt(fireMode);
}

void SpecEfModuleSettings::read(amf::Input& in) {
    effect = in.readObject<ISpecialEffect>();
    range = in.readObject<RangeBasic>();
    fireMode = in.readInt();
}

std::unique_ptr<IModule> SpecEfModuleSettings::create() const {
    return std::make_unique<SpecialEffectPlacerModule>(amf::copy(*effect), amf::copy(*range), fireMode);
}

void AnonymousModulePair::write(amf::Output& out) const {
    out.writeText(BATTLE_ALIAS + settings->factoryName());
    out.writeObject(settings);
}

void AnonymousModulePair::read(amf::Input& in) {
    const std::string factory = in.readText();
    settings = in.readObject<ExtraModuleSettings>();
    if (factory != BATTLE_ALIAS + settings->factoryName())
        throw DataError("'" + factory + "' can't make this module");
}

void CircleShapeDefinition::write(amf::Output& out) const {
    for (const float value : {density, friction, restitution}) out.writeFloat(value);
    out.writeUint(maskBits);
    out.writeInt(groupId);
    out.writeFloat(radius);
}

void CircleShapeDefinition::read(amf::Input& in) {
    for (float* value : {&density, &friction, &restitution}) *value = in.readFloat();
    maskBits = in.readUint();
    groupId = in.readInt();
    radius = in.readFloat();
}

void GraphicalDescriptionSettings::write(amf::Output& out) const {
    out.writeText(lookId);
    out.writeText(buildAnimationId);
    out.writeInt(layer);
    out.writeText(destroyAnimationId);
    out.writeText(destroySoundId);
    out.writeText(GRAPHICAL_FACTORIES[kind]);
}

void GraphicalDescriptionSettings::read(amf::Input& in) {
    lookId = in.readText();
    buildAnimationId = in.readText();
    layer = in.readInt();
    destroyAnimationId = in.readText();
    destroySoundId = in.readText();
    kind = static_cast<Kind>(placeOf(in.readText(), GRAPHICAL_FACTORIES));
}

void TowerFactorySettings::write(amf::Output& out) const {
    out.writeObject(gui);
    out.writeObject(production);
    out.writeText(factoryName);
    out.writeObject(hurt);
    out.writeObjects(fire);
    out.writeObject(economic);
    out.writeObject(physical);
    out.writeObject(graphical);
    out.writeObjects(extraModules);
}

void TowerFactorySettings::read(amf::Input& in) {
    gui = in.readObject<GuiSettings>();
    production = in.readObject<ProductionInfo>();
    factoryName = in.readText();
    hurt = in.readObject<HurtModuleSettings>();
    fire = in.readObjects<FireModuleSettings>();
    economic = in.readObject<EconomicModuleSettings>();
    physical = in.readObject<PhysicalEntityDefinitionSettings>();
    graphical = in.readObject<GraphicalDescriptionSettings>();
    extraModules = in.readObjects<AnonymousModulePair>();
}

void UnitFactorySettings::write(amf::Output& out) const {
    TowerFactorySettings::write(out);
    out.writeObject(move);
}

void UnitFactorySettings::read(amf::Input& in) {
    TowerFactorySettings::read(in);
    move = in.readObject<MoveModuleSettings>();
}

}  // namespace qor
