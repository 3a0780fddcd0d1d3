#include "world/upgrades/effects.h"

#include <functional>

#include "base/number.h"
#include "world/config/entity_factory.h"
#include "world/core/gui_notifier.h"
#include "world/core/logical_world.h"
#include "world/core/player.h"

namespace qor {
namespace {

void changeDamage(AttackFactoryAbstract& weapon, const Bonus& bonus) {
    const auto changed = [&](int damage) {
        return bonus.percentual ? toInt32(damage + damage * static_cast<double>(bonus.amount) / 100)
                                : damage + bonus.amount;
    };
    weapon._setMaxDamage(changed(weapon._getMaxDamage()));
    weapon._setMinDamage(changed(weapon._getMinDamage()));
}

using OnWeapon = std::function<void(BasicFireRate&, const RangeBasic&, AttackFactoryAbstract&)>;

// The change that a placer makes to each weapon; none for the placers of speed and armour.
OnWeapon weaponChange(const std::string& stat, const PlacerSettings& settings) {
    if (stat == "FireRate")
        return [&](BasicFireRate& rate, const RangeBasic&, AttackFactoryAbstract&) {
            rate._getBonusManager()._addBonus(settings.bonus);
        };
    if (stat == "Range")
        return [&](BasicFireRate&, const RangeBasic& range, AttackFactoryAbstract&) {
            range.addMaxBonus(settings.bonus);
        };
    if (stat == "DamageBoth")
        return [&](BasicFireRate&, const RangeBasic&, AttackFactoryAbstract& weapon) {
            changeDamage(weapon, *settings.bonus);
        };
    if (stat == "Critical")
        return [&](BasicFireRate&, const RangeBasic&, AttackFactoryAbstract& weapon) {
            if (settings.effect) weapon._addSpecialEffect(settings.effect);
        };
    return {};
}

constexpr const char* STATS[] = {"Speed", "FireRate", "Critical", "Range", "DamageBoth", "Armor"};

// "PlacerSpeed" is "Speed"; anything else is empty.
std::string statOf(const std::string& placer, const std::string& prefix) {
    for (const char* stat : STATS)
        if (placer == prefix + stat) return stat;
    return {};
}

constexpr const char* ON_FACTORY = "Placer";
constexpr const char* ON_ENTITY = "EntityPlacer";

}  // namespace

void UserNotificationSettings::own(Fields& fields) {
    fields(toOwner, toOponents, soundId, messageText, messageColor, messageType, messageSender);
}

void PlacerSettings::own(Fields& fields) {
    fields(factoryName);
    fields.required(bonus);
    fields(effect, placer);
    if (fields.reading() && !hasPlacer()) throw DataError("there is no '" + placer + "' here");
}

bool RpgSettingsForPlacerOnFactory::hasPlacer() const { return !statOf(placer, ON_FACTORY).empty(); }
bool RpgSettingsForPlacerOnEntity::hasPlacer() const { return !statOf(placer, ON_ENTITY).empty(); }

void RpgSettingsForPlacerOnFactory::_placeEffect(BaseEntityFactory& factory) const {
    TowerFactorySettings& prototypes = factory._getSettings();
    const std::string stat = statOf(placer, ON_FACTORY);
    if (stat == "Armor") prototypes.hurt->armor->_getBonusKeeper()._addBonus(bonus);
    if (stat == "Speed" && prototypes.moveSettings())
        prototypes.moveSettings()->speed->_getBonusManager()._addBonus(bonus);
    if (const OnWeapon change = weaponChange(stat, *this))
        for (const auto& weapon : prototypes.fire)
            change(*weapon->parts.fireRate, *weapon->parts.range, *weapon->parts.attackFactory);
}

void RpgSettingsForPlacerOnEntity::_placeEffect(Entity& entity) const {
    const std::string stat = statOf(placer, ON_ENTITY);
    if (stat == "Armor") entity._getHurtModule()._getArmorClass()._getBonusKeeper()._addBonus(bonus);
    if (stat == "Speed" && entity._getMoveModule())
        entity._getMoveModule()->_getSpeedClass()._getBonusManager()._addBonus(bonus);
    if (stat == "Critical" && !dynamic_cast<SpecEfCritical*>(effect.get())) return;
    if (const OnWeapon change = weaponChange(stat, *this))
        for (const auto& weapon : entity._getFireModules())
            change(weapon->_getFireRate(), weapon->_getRange(), weapon->_getAttackFactory());
}

namespace {

void upgradeAll(const std::vector<Entity*>& entities, const RpgSettingsForPlacerOnEntity& settings) {
    for (Entity* entity : entities)
        if (entity->_getParentFactory()._getFactoryName() == settings.factoryName)
            settings._placeEffect(*entity);
}

void upgradeEntities(const RpgSettingsForPlacerOnEntity& settings, Owner& owner) {
    const BaseEntityFactory* factory =
        owner._getPlayer()._getEntityFactoryByFactoryName(settings.factoryName);
    if (!factory) return;
    upgradeAll(factory->isTowerFactory() ? owner._getTowers() : owner._getUnits(), settings);
    if (!factory->isTowerFactory()) upgradeAll(owner._getPrereleaseUnits(), settings);
}

void boostRanges(const RangeBoostSettings& settings, Owner& owner) {
    const auto boost = [&](Entity& tower) {
        for (const auto& weapon : tower._getFireModules()) weapon->_getRange().addMaxBonus(settings.bonus);
    };
    for (Entity* tower : owner._getTowers()) {
        boost(*tower);
        owner._getLogicalWorld()._getGuiNotifier()._continualRangeChanged(*tower);
    }
    for (Entity* tower : owner._getBuildingTowers()) boost(*tower);
    for (const auto& factory : owner._getPlayer()._getTowerFactories())
        for (const auto& weapon : factory->_getSettings().fire)
            weapon->parts.range->addMaxBonus(settings.bonus);
}

void notify(const UserNotificationSettings& message, Owner& owner) {
    owner._getLogicalWorld()._getGuiNotifier()._notifyPlayer(owner._getName(), message);
}

// An effect whose settings must be of one kind.
template <class Settings>
Effect effect(const std::shared_ptr<IRpgSettings>& given, void (*apply)(const Settings&, Owner&)) {
    const auto settings = std::dynamic_pointer_cast<Settings>(given);
    if (!settings) throw DataError("the effect can't work with these settings");
    return [settings, apply](Owner& owner) { apply(*settings, owner); };
}

}  // namespace

Effect effectOf(const RpgActionPair& pair) {
    const auto& [alias, given] = std::tie(pair.actionClassAlias, pair.settings);
    using OnFactory = RpgSettingsForPlacerOnFactory;
    using OnEntity = RpgSettingsForPlacerOnEntity;
    if (alias == "world.actions.rpgActions.ActionRpgUpgradeAllFactories")
        return effect<OnFactory>(given, [](const OnFactory& settings, Owner& side) {
            for (BaseEntityFactory* factory : side._getPlayer()._getEntityFactories())
                settings._placeEffect(*factory);
        });
    if (alias == "world.actions.rpgActions.ActionRpgUpgradeFactory")
        return effect<OnFactory>(given, [](const OnFactory& settings, Owner& side) {
            if (auto* factory = side._getPlayer()._getEntityFactoryByFactoryName(settings.factoryName))
                settings._placeEffect(*factory);
        });
    if (alias == "world.actions.rpgActions.ActionRpgUpgradeEntity")
        return effect<OnEntity>(given, upgradeEntities);
    if (alias == "world.actions.rpgActions.ActionRpgUpgradeBuildingTower")
        return effect<OnEntity>(given, [](const OnEntity& settings, Owner& side) {
            upgradeAll(side._getBuildingTowers(), settings);
        });
    if (alias == "world.actions.rpgActions.RangeBoostAction")
        return effect<RangeBoostSettings>(given, boostRanges);
    if (alias == "world.actions.otherActions.UnlockControlPanelAction")
        return effect<UnlockControlPanelSettings>(
            given, [](const UnlockControlPanelSettings& settings, Owner& side) {
                if (auto* factory = side._getPlayer()._getEntityFactoryByFactoryName(settings.factoryName))
                    factory->_getSettings().gui->lockedInGui = false;
                side._getLogicalWorld()._getGuiNotifier()._unlockControlPanelItem(settings.factoryName, side);
            });
    if (alias == "world.actions.rpgActions.ActionNotifyAboutChange")
        return effect<UserNotificationSettings>(given, notify);
    throw DataError("there is no effect '" + alias + "'");
}

}  // namespace qor
