/*
 * Turns the records of an upgrade's effects into functions that change the game when they are
 * called with an owner. `effectOf` picks the function by the action's alias, and `createEffect`
 * binds it to settings of the matching type. Changes of a single property go through one table,
 * which is searched by the placer's name. The placer settings first collect armour, speed and
 * weapons in an `UpgradeTarget`, so that the same table serves existing entities and prototypes.
 */
#include "world/upgrades/effects.h"

#include "base/number.h"
#include "world/config/entity_factory.h"
#include "world/core/gui_notifier.h"
#include "world/core/logical_world.h"
#include "world/core/player.h"

namespace qor {
namespace {

// The result overwrites the old damage, so percentages compound: two bonuses of 10 % turn 100 into
// 110 and then into 121. The percentage is calculated in `double`, because an integer division
// would drop the fraction before `toInt32` sees the sum.
void changeDamage(AttackFactoryAbstract& weapon, const Bonus& bonus) {
    const auto changed = [&](int damage) {
        return bonus.percentual ? toInt32(damage + damage * static_cast<double>(bonus.amount) / 100)
                                : damage + bonus.amount;
    };
    weapon._setMaxDamage(changed(weapon._getMaxDamage()));
    weapon._setMinDamage(changed(weapon._getMinDamage()));
}

// Borrows the parts of one weapon. It must not outlive the entity or the factory settings that own
// them.
struct Weapon {
    const RangeBasic& range;
    BasicFireRate& rate;
    AttackFactoryAbstract& attack;
};

// What an upgrade changes: an existing entity, or the prototypes from which later entities are copied.
struct UpgradeTarget {
    ArmorClass& armor;
    SpeedClass* speed;  // null for towers
    std::vector<Weapon> weapons;
    bool isEntity;
};

using Change = void (*)(const UpgradeTarget&, const PlacerSettings&);
// The names lack the prefix, which depends on the kind of settings. The lambdas can't capture
// anything, or they wouldn't convert to the function pointer `Change`.
constexpr std::pair<const char*, Change> PROPERTIES[] = {
    {"Armor", [](auto& target, auto& settings) { target.armor._getBonusKeeper()._addBonus(settings.bonus); }},
    {"Speed",
     [](auto& target, auto& settings) {
         if (target.speed) target.speed->_getBonusManager()._addBonus(settings.bonus);
     }},
    {"FireRate",
     [](auto& target, auto& settings) {
         for (const Weapon& weapon : target.weapons) weapon.rate._getBonusManager()._addBonus(settings.bonus);
     }},
    {"Range",
     [](auto& target, auto& settings) {
         for (const Weapon& weapon : target.weapons) weapon.range.addMaxBonus(settings.bonus);
     }},
    {"DamageBoth",
     [](auto& target, auto& settings) {
         for (const Weapon& weapon : target.weapons) changeDamage(weapon.attack, *settings.bonus);
     }},
    {"Critical",
     [](auto& target, auto& settings) {
         // The weapons of existing entities can gain critical hits, but no other special effects.
         if (target.isEntity && !dynamic_cast<SpecEfCritical*>(settings.effect.get())) return;
         for (const Weapon& weapon : target.weapons) weapon.attack._addSpecialEffect(settings.effect);
     }},
};

// Returns the change that `settings.placer` names. For example, "PlacerSpeed" changes the speed of all later
// units of a type, and "EntityPlacerSpeed" the speed of an existing unit.
Change changeOf(const PlacerSettings& settings) {
    // The whole name is compared, including the prefix. Settings for entities that name
    // "PlacerSpeed" are therefore refused, since only "EntityPlacerSpeed" matches there.
    for (const auto& [property, change] : PROPERTIES)
        if (settings.placer == settings.prefix() + std::string(property)) return change;
    throw DataError("unknown placer '" + settings.placer + "'");
}

}  // namespace

void UserNotificationSettings::serialize(Fields& fields) {
    fields(toOwner, toOponents, soundId, messageText, messageColor, messageType, messageSender);
}

void PlacerSettings::serialize(Fields& fields) {
    fields(factoryName);
    // `changeDamage` gets the dereferenced bonus without a check, so it must be present.
    fields.required(bonus);
    fields(effect, placer);
    if (!fields.reading()) return;
    // Only the exception matters here: an unknown placer fails while the record is read, not when
    // the upgrade is applied.
    changeOf(*this);
    // Without this check, a missing effect would be skipped silently for entities, as the cast of
    // null gives null, but would be passed to the weapons of a factory.
    if (placer.ends_with("Critical") && !effect) throw DataError("'" + placer + "' needs an effect");
}

void RpgSettingsForPlacerOnFactory::_placeEffect(BaseEntityFactory& factory) const {
    TowerFactorySettings& typeSettings = factory._getSettings();
    const MoveModuleSettings* const move = typeSettings.moveSettings();
    UpgradeTarget target{*typeSettings.hurt->armor, move ? move->speed.get() : nullptr, {}, false};
    // The references lead to the factory's own parts, so the change reaches the entities that are
    // made from them afterwards, but none that exist already.
    for (const auto& weapon : typeSettings.fire)
        target.weapons.push_back(
            {*weapon->parts.range, *weapon->parts.fireRate, *weapon->parts.attackFactory});
    const Change change = changeOf(*this);
    change(target, *this);
}

void RpgSettingsForPlacerOnEntity::_placeEffect(Entity& entity) const {
    const MoveMBasic* const move = entity._getMoveModule();
    UpgradeTarget target{
        entity._getHurtModule()._getArmorClass(), move ? &move->_getSpeedClass() : nullptr, {}, true};
    for (const auto& weapon : entity._getFireModules())
        target.weapons.push_back({weapon->_getRange(), weapon->_getFireRate(), weapon->_getAttackFactory()});
    const Change change = changeOf(*this);
    change(target, *this);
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
    // Towers under construction aren't in either list; they have an action of their own, which
    // goes through `_getBuildingTowers`. Units that are still waiting for their release are kept
    // apart from the others and need the second call.
    upgradeAll(factory->isTowerFactory() ? owner._getTowers() : owner._getUnits(), settings);
    if (!factory->isTowerFactory()) upgradeAll(owner._getPrereleaseUnits(), settings);
}

// Finished towers, towers under construction and the factories' prototypes each hold their own
// ranges, so all three need the bonus. If the factories were left out, towers built later would
// lack it.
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

template <class Settings>
Effect createEffect(const std::shared_ptr<IRpgSettings>& given, void (*apply)(const Settings&, Owner&)) {
    // The cast gives null for settings of another type as well as for missing settings, so both
    // are refused. The returned function shares ownership of the settings and can run after the
    // record is gone.
    const auto settings = std::dynamic_pointer_cast<Settings>(given);
    if (!settings) throw DataError("the settings don't fit the effect");
    return [settings, apply](Owner& owner) { apply(*settings, owner); };
}

}  // namespace

Effect effectOf(const RpgActionPair& pair) {
    const auto& [alias, given] = std::tie(pair.actionClassAlias, pair.settings);
    using OnFactory = RpgSettingsForPlacerOnFactory;
    using OnEntity = RpgSettingsForPlacerOnEntity;
    if (alias == "world.actions.rpgActions.ActionRpgUpgradeAllFactories")
        return createEffect<OnFactory>(given, [](const OnFactory& settings, Owner& side) {
            // `factoryName` isn't consulted here, because the change applies to every factory of
            // the player.
            for (BaseEntityFactory* factory : side._getPlayer()._getEntityFactories())
                settings._placeEffect(*factory);
        });
    if (alias == "world.actions.rpgActions.ActionRpgUpgradeFactory")
        return createEffect<OnFactory>(given, [](const OnFactory& settings, Owner& side) {
            if (auto* factory = side._getPlayer()._getEntityFactoryByFactoryName(settings.factoryName))
                settings._placeEffect(*factory);
        });
    if (alias == "world.actions.rpgActions.ActionRpgUpgradeEntity")
        return createEffect<OnEntity>(given, upgradeEntities);
    if (alias == "world.actions.rpgActions.ActionRpgUpgradeBuildingTower")
        return createEffect<OnEntity>(given, [](const OnEntity& settings, Owner& side) {
            upgradeAll(side._getBuildingTowers(), settings);
        });
    if (alias == "world.actions.rpgActions.RangeBoostAction")
        return createEffect<RangeBoostSettings>(given, boostRanges);
    if (alias == "world.actions.otherActions.UnlockControlPanelAction")
        return createEffect<UnlockControlPanelSettings>(
            given, [](const UnlockControlPanelSettings& settings, Owner& side) {
                // Clearing the flag needs a factory, but the interface is told about the name in
                // either case.
                if (auto* factory = side._getPlayer()._getEntityFactoryByFactoryName(settings.factoryName))
                    factory->_getSettings().gui->lockedInGui = false;
                side._getLogicalWorld()._getGuiNotifier()._unlockControlPanelItem(settings.factoryName, side);
            });
    if (alias == "world.actions.rpgActions.ActionNotifyAboutChange")
        return createEffect<UserNotificationSettings>(given, notify);
    throw DataError("unknown effect '" + alias + "'");
}

}  // namespace qor
