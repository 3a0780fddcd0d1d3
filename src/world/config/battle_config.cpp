#include "world/config/battle_config.h"

#include <algorithm>

#include "base/amf/zip.h"
#include "base/texts.h"
#include "world/map/map_definition.h"
#include "world/upgrades/rpg_logic.h"

namespace qor {
namespace {

constexpr size_t LARGEST_FILE = 16 << 20;  // unpacked
constexpr uint32_t RULES_FOLLOW = 0x52554C45;

void check(bool sound, const TowerFactorySettings& type, const char* what) {
    if (!sound) throw DataError(type.factoryName + ": " + what);
}

bool canBeScheduled(int interval) {
    return interval >= 1 && interval <= GameConfig::AMOUNT_OF_ACTIONSTACKS_IN_WORLD;
}

// Values that would stop a battle in its middle.
void checkType(const TowerFactorySettings& type, const EmptyBattleConfig& config) {
    check(!_isNullOrEmpty(type.factoryName), type, "FactoryName is invalid");
    check(type.production->duration >= 1, type, "a build duration below 1");
    check(type.production->portalDelay >= 0, type, "a portal delay below 0");
    check(type.hurt->health->_getMaxHitPoints() >= 1, type, "hit points below 1");
    for (const auto& weapon : type.fire) {
        const FireParts& parts = weapon->parts;
        if (parts.fireMode < 0) continue;  // set off by the unit itself
        check(canBeScheduled(parts.aiming->frequency), type, "a weapon aims every 1 to 200 ticks");
        check(canBeScheduled(parts.fireRate->_getBasicRate()), type, "a weapon fires every 1 to 200 ticks");
        check(parts.rotationSpeed >= 1, type, "a weapon turns at least 1 degree a tick");
        check(parts.attackFactory->_getShotDuration() >= 0, type, "a shot takes no time below 0");
    }
    for (const auto& module : type.extraModules)
        if (const auto* repair = dynamic_cast<RepairModuleSettings*>(module->settings.get()))
            check(repair->frequency >= 1, type, "repairs come at least 1 tick apart");

    const auto towerExists = [&](const Upgrade& upgrade) {
        return std::any_of(config.settings.begin(), config.settings.end(), [&](const auto& other) {
            return !other->moveSettings() && other->factoryName == upgrade.upgradeFactoryId;
        });
    };
    for (const auto& upgrade : type.production->upgrades)
        check(towerExists(*upgrade), type, "an upgrade to a tower that doesn't exist");
    if (type.production->autoUpgrade)
        check(towerExists(*type.production->autoUpgrade), type, "an upgrade to a tower that doesn't exist");
}

}  // namespace

void EconomicConfig::own(Fields& fields) {
    fields(finishRewardContainsPrize, defaultIncome, sellCoeficient, finishReward, finishRewardXP,
           initialLifes, econBonusCoef);
}

void SideRules::own(Fields& fields) { fields(gold, towerSlots, unitSlots, saleDuration); }

EmptyBattleConfig::EmptyBattleConfig()
    : rpg(std::make_shared<RpgLogic>(std::vector<std::shared_ptr<RpgUpgradeGroup>>(),
                                     std::make_shared<LevelTemplatesKeeper>())) {}

EmptyBattleConfig::~EmptyBattleConfig() = default;

void EmptyBattleConfig::own(Fields& fields) {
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
    const amf::Bytes packed = amf::fromBytes<amf::ByteArray>(file)->bytes;
    const amf::Bytes unpacked = amf::unpack(packed, LARGEST_FILE);
    amf::Input in(unpacked);
    in.convertTicks = true;
    const auto config = in.readObject<EmptyBattleConfig>();
    if (in.left() >= sizeof RULES_FOLLOW && in.readUint() == RULES_FOLLOW) config->rules.read(in);
    for (const auto& type : config->settings) checkType(*type, *config);
    return config;
}

amf::Bytes writeBattleConfig(const EmptyBattleConfig& config) {
    amf::Output content, out;
    content.writeObject(config);
    content.writeUint(RULES_FOLLOW);
    config.rules.write(content);
    out.writeValue(std::make_shared<amf::ByteArray>(amf::pack(content.take())));
    return out.take();
}

}  // namespace qor
