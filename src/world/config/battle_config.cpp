/*
 * Reads and writes a player's battle configuration as a packed byte array, and rejects values that
 * a battle couldn't run with. Reading registers the class aliases, unpacks the content, reads the
 * config object, then the side rules if their marker follows, and finally checks each type in the
 * config. The checks come last because an upgrade may name a tower that stands later in the list.
 * Writing produces the same layout and always includes the side rules.
 */
#include "world/config/battle_config.h"

#include <algorithm>

#include "base/amf/compression.h"
#include "base/texts.h"
#include "world/map/map_definition.h"
#include "world/upgrades/rpg_logic.h"

namespace qor {
namespace {

// 16 << 20 is 16 * 1,048,576 = 16,777,216. It limits the unpacked size because a small packed file
// can expand to a very large one.
constexpr size_t MAX_FILE_SIZE = 16 << 20;  // bytes, after unpacking
// Stands between the config object and the side rules. Files written with another value would
// still load, but with the default rules instead of their own.
constexpr uint32_t SIDE_RULES_MARKER = 0x52554C45;

void check(bool isValid, const TowerFactorySettings& type, const char* problem) {
    if (!isValid) throw DataError(type.factoryName + ": " + problem);
}

// Both ends are allowed: with the 200 ticks that the messages below mention, 1 and 200 pass, while
// 0 and 201 fail.
bool canBeScheduled(int interval) {
    return interval >= 1 && interval <= GameConfig::AMOUNT_OF_ACTIONSTACKS_IN_WORLD;
}

// Throws DataError for values that would make a battle fail later.
void checkSettings(const TowerFactorySettings& type, const EmptyBattleConfig& config) {
    check(!_isNullOrEmpty(type.factoryName), type, "FactoryName is invalid");
    check(type.production->duration >= 1, type, "the build duration must be at least 1");
    check(type.production->portalDelay >= 0, type, "the portal delay must be at least 0");
    check(type.hurt->health->_getMaxHitPoints() >= 1, type, "hit points must be at least 1");
    for (const auto& weapon : type.fire) {
        const FireParts& parts = weapon->parts;
        if (parts.fireMode < 0) continue;  // a kamikaze weapon, which the move module triggers
        check(canBeScheduled(parts.aiming->frequency), type, "a weapon must aim every 1 to 200 ticks");
        check(canBeScheduled(parts.fireRate->_getBasicRate()), type,
              "a weapon must fire every 1 to 200 ticks");
        check(parts.rotationSpeed >= 1, type, "a weapon must turn by at least 1 degree per tick");
        check(parts.attackFactory->_getShotDuration() >= 0, type,
              "the duration of a shot must be at least 0");
    }
    // The cast gives null for other kinds of modules, which pass without a check.
    for (const auto& module : type.extraModules)
        if (const auto* repair = dynamic_cast<RepairModuleSettings*>(module->settings.get()))
            check(repair->frequency >= 1, type, "the repair interval must be at least 1 tick");

    // Units don't count, so an upgrade that names a unit fails just like one that names an unknown
    // type.
    const auto towerExists = [&](const Upgrade& upgrade) {
        return std::any_of(config.settings.begin(), config.settings.end(), [&](const auto& other) {
            return !other->moveSettings() && other->factoryName == upgrade.upgradeFactoryId;
        });
    };
    for (const auto& upgrade : type.production->upgrades)
        check(towerExists(*upgrade), type, "an upgrade leads to a tower that doesn't exist");
    if (type.production->autoUpgrade)
        check(towerExists(*type.production->autoUpgrade), type,
              "an upgrade leads to a tower that doesn't exist");
}

}  // namespace

void EconomicConfig::serialize(Fields& fields) {
    fields(finishRewardContainsPrize, defaultIncome, sellCoeficient, finishReward, finishRewardXP,
           initialLifes, econBonusCoef);
}

void SideRules::serialize(Fields& fields) { fields(gold, towerSlots, unitSlots, saleDuration); }

// Starts with an empty RpgLogic rather than null, because serialize() asks it for its groups and
// levels even when it is about to replace them.
EmptyBattleConfig::EmptyBattleConfig()
    : rpg(std::make_shared<RpgLogic>(std::vector<std::shared_ptr<RpgUpgradeGroup>>(),
                                     std::make_shared<LevelTemplatesKeeper>())) {}

EmptyBattleConfig::~EmptyBattleConfig() = default;

void EmptyBattleConfig::serialize(Fields& fields) {
    // RpgLogic takes its groups and levels in the constructor, so reading fills these local
    // variables and then builds a new object from them. Whoever kept the previous `rpg` pointer
    // still holds the old one. The side rules aren't part of these fields, since they follow the
    // whole object.
    auto groups = rpg->_getUpgradeGroups();
    auto levels = rpg->_getLevelTemplateKeepes();
    fields(settings, groups);
    fields.required(levels, economy);
    if (fields.reading()) rpg = std::make_shared<RpgLogic>(std::move(groups), std::move(levels));
}

void registerBattleAliases() {
    registerMapAliases();
    registerRpgAliases();
    amf::Aliases& all = amf::aliases();
    // EconomicConfig uses the RPG prefix, unlike the other settings classes below.
    all.addAll<EconomicConfig>(RPG_ALIAS);
    all.addAll<EmptyBattleConfig, TowerFactorySettings, UnitFactorySettings, ProductionInfo, GuiSettings,
               HurtModuleSettings, FireModuleSettings, EconomicModuleSettings, MoveModuleSettings,
               AnonymousModulePair, RepairModuleSettings, SpecEfModuleSettings,
               PhysicalEntityDefinitionSettings, CircleShapeDefinition, GraphicalDescriptionSettings, Upgrade,
               BonusManager, BonusKeeper, ArmorClass, HealthClass, AttackCoeficientPair, TargetSettings,
               BasicAim, AimSelectionPair, RangeBasic, RangeAreaCircle, RangeKeeper, BasicFireRate,
               SpecEfCritical, SpecEfSlowPerc, AttackFactoryBasic, AttackFactoryRandom, AttackFactoryKamikaze,
               FlyShotFactoryBasic, FlyShotFactorySplash, FreeShotFactoryContinual,
               FreeShotFactoryContinualSlow, FreeShotDefinition, FlyShotDefinition, SpeedClass>(BATTLE_ALIAS);
}

std::shared_ptr<EmptyBattleConfig> readBattleConfig(std::span<const uint8_t> file) {
    registerBattleAliases();
    // The file is a single serialized byte array, whose bytes are the compressed content.
    const amf::Bytes packed = amf::fromBytes<amf::ByteArray>(file)->bytes;
    const amf::Bytes unpacked = amf::decompress(packed, MAX_FILE_SIZE);
    amf::Input in(unpacked);
    // Must be set before the object is read, because the serialize() methods look at it while they
    // read their durations.
    in.convertTicks = true;
    const auto config = in.readObject<EmptyBattleConfig>();
    // The size is tested first, so that a file that ends right after the config isn't read past
    // its end. Such a file keeps the defaults of SideRules, for example 1000 gold, and so does one
    // with other data in place of the marker.
    if (in.bytesLeft() >= sizeof SIDE_RULES_MARKER && in.readUint() == SIDE_RULES_MARKER)
        config->rules.read(in);
    // Runs after the conversion, so the limits apply to battle ticks where a duration was
    // converted.
    for (const auto& type : config->settings) checkSettings(*type, *config);
    return config;
}

amf::Bytes writeBattleConfig(const EmptyBattleConfig& config) {
    amf::Output content, out;
    content.writeObject(config);
    content.writeUint(SIDE_RULES_MARKER);
    config.rules.write(content);
    out.writeValue(std::make_shared<amf::ByteArray>(amf::compress(content.take())));
    return out.take();
}

}  // namespace qor
