#include "world/upgrades/effects.h"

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

struct Weapon {
    const RangeBasic& range;
    BasicFireRate& rate;
    AttackFactoryAbstract& attack;
};

// What upgrades change: the prototypes of a factory, or an entity that exists.
struct Upgraded {
    ArmorClass& armor;
    SpeedClass* speed;  // of units
    std::vector<Weapon> weapons;
    bool exists;
};

using Change = void (*)(const Upgraded&, const PlacerSettings&);
constexpr std::pair<const char*, Change> QUALITIES[] = {
    {"Armor", [](auto& all, auto& by) { all.armor._getBonusKeeper()._addBonus(by.bonus); }},
    {"Speed",
     [](auto& all, auto& by) {
         if (all.speed) all.speed->_getBonusManager()._addBonus(by.bonus);
     }},
    {"FireRate",
     [](auto& all, auto& by) {
         for (const Weapon& weapon : all.weapons) weapon.rate._getBonusManager()._addBonus(by.bonus);
     }},
    {"Range",
     [](auto& all, auto& by) {
         for (const Weapon& weapon : all.weapons) weapon.range.addMaxBonus(by.bonus);
     }},
    {"DamageBoth",
     [](auto& all, auto& by) {
         for (const Weapon& weapon : all.weapons) changeDamage(weapon.attack, *by.bonus);
     }},
    {"Critical",
     [](auto& all, auto& by) {
         // Who exists already learns nothing else.
         if (all.exists && !dynamic_cast<SpecEfCritical*>(by.effect.get())) return;
         for (const Weapon& weapon : all.weapons) weapon.attack._addSpecialEffect(by.effect);
     }},
};

// "PlacerSpeed" and "EntityPlacerSpeed" place "Speed".
Change changeBy(const PlacerSettings& settings) {
    for (const auto& [quality, change] : QUALITIES)
        if (settings.placer == settings.prefix() + std::string(quality)) return change;
    throw DataError("there is no '" + settings.placer + "' here");
}

}  // namespace

void UserNotificationSettings::own(Fields& fields) {
    fields(toOwner, toOponents, soundId, messageText, messageColor, messageType, messageSender);
}

void PlacerSettings::own(Fields& fields) {
    fields(factoryName);
    fields.required(bonus);
    fields(effect, placer);
    if (!fields.reading()) return;
    changeBy(*this);
    if (placer.ends_with("Critical") && !effect) throw DataError("'" + placer + "' has no effect to place");
}

void RpgSettingsForPlacerOnFactory::_placeEffect(BaseEntityFactory& factory) const {
    TowerFactorySettings& prototypes = factory._getSettings();
    const MoveModuleSettings* const move = prototypes.moveSettings();
    Upgraded all{*prototypes.hurt->armor, move ? move->speed.get() : nullptr, {}, false};
    for (const auto& weapon : prototypes.fire)
        all.weapons.push_back({*weapon->parts.range, *weapon->parts.fireRate, *weapon->parts.attackFactory});
    const Change change = changeBy(*this);
    change(all, *this);
}

void RpgSettingsForPlacerOnEntity::_placeEffect(Entity& entity) const {
    const MoveMBasic* const move = entity._getMoveModule();
    Upgraded all{
        entity._getHurtModule()._getArmorClass(), move ? &move->_getSpeedClass() : nullptr, {}, true};
    for (const auto& weapon : entity._getFireModules())
        all.weapons.push_back({weapon->_getRange(), weapon->_getFireRate(), weapon->_getAttackFactory()});
    const Change change = changeBy(*this);
    change(all, *this);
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
