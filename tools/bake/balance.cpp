/*
 * Turns the sections of text balance files into the settings that a battle runs on.
 * makeBattleConfig lets readAll merge the files into one ordered list, sorts the sections by kind,
 * and then builds units and towers, upgrade groups and player levels. Order carries meaning: a
 * weapon or module belongs to the unit or tower before it, and upgrades are built after the types
 * that they refer to. Wrong input ends in fail() with the place in the source, or in a SourceError
 * if a needed section is absent. failOnUnknownKeys() takes no list of keys, so it is called once
 * the keys of a section have been looked up.
 */
#include "tools/bake/balance.h"

#include <fmt/format.h>

#include <algorithm>
#include <set>
#include <sstream>

#include "sound/sound_names.h"
#include "stage/layers.h"
#include "stage/looks/animations.h"
#include "stage/looks/entities.h"
#include "stage/looks/shots.h"
#include "tools/bake/pictures.h"
#include "world/upgrades/effects.h"
#include "world/upgrades/rpg_logic.h"

namespace qor::bake {
namespace {

// A tower with a "next" key has the levels 0 to 3 in this code. Its "next" list therefore needs
// three prices, one for each step up.
constexpr int TOWER_LEVELS = 4;
constexpr const char* PRACTICE = "practice";
// Lies outside 0 and 1, the fire modes that an ordinary weapon can have.
constexpr int KAMIKAZE_MODE = -1;
constexpr int MAX_VALUE = 1'000'000;

// A kamikaze counts as a weapon, so a unit whose only part is a kamikaze can still get damage or
// range upgrades.
bool isWeapon(const Section& part) { return part.kind == "weapon" || part.kind == "kamikaze"; }

// A unit or tower, with the weapons and modules that are listed below it.
struct EntityType {
    Section head;
    std::vector<Section> parts;
    bool isTower() const { return head.kind == "tower"; }
    bool flies() const { return head.find("flies") && head.at("flies").isYes(); }
    // The presence of "next" alone decides this. Settings are made separately for each level, so
    // this number is also how many factories a type gets.
    int levels() const { return head.find("next") ? TOWER_LEVELS : 1; }
};

// Settings that all units and towers share.
struct CommonSettings {
    // The [combat] values are copied out here and its keys are checked at once, because nothing
    // reads that section later. The level settings are kept whole and are checked in
    // makeBattleConfig, after the types have used them.
    CommonSettings(Section levelSettings, const Section& combat)
        : towerLevels(std::move(levelSettings)),
          aimInterval(combat.at("aim every").number(1, 200)),
          turnSpeed(combat.at("turn").number(1, 360)),
          criticalDamage(combat.at("critical").number(0, 1000)) {
        combat.failOnUnknownKeys();
    }
    std::shared_ptr<SpecEfCritical> critical(int chance) const {
        return std::make_shared<SpecEfCritical>(chance, criticalDamage, 0);
    }

    // Read again for each type and level: "reach" in fillSettings, and "ticks" and "by itself
    // after" in makeProduction when there is a next level.
    const Section towerLevels;
    const int aimInterval, turnSpeed, criticalDamage;
};

// Returns the id of an animation or picture. Fails if `find` doesn't know it, because the game would show
// nothing then.
template <class Look>
const std::string& checkedId(const Value& value, const Look* (*find)(std::string_view)) {
    // A reference into the value is returned, so the value must outlive the use of the result. The
    // code after a failed check relies on fail() not returning.
    const std::string& name = value.word(0);
    if (!find(name)) value.location().fail("src/stage/looks has no '" + name + "'");
    return name;
}

// The word is chosen by the caller, because a line holds an id first and then one or two sounds.
// For a rocket, word 1 is the sound of the shot and word 2 that of the explosion.
const std::string& checkedSound(const Value& value, size_t word) {
    const std::string& name = value.word(word);
    if (!std::ranges::count(_getAllSoundNames(), name))
        value.location().fail("src/sound/sound_names.h has no '" + name + "'");
    return name;
}

// Level 0 keeps the plain name and higher levels count from 2: "Gun", "Gun2", "Gun3", "Gun4".
// Factories, upgrade targets and property upgrades find each other by these names, so they must
// all be built here.
std::string levelName(const std::string& type, int level) {
    return level == 0 ? type : type + std::to_string(level + 1);
}

// Only the far limit grows with the additional range. A range from 50 to 100 with 30 more becomes
// 50 to 130, so a weapon's blind zone stays as it is.
std::shared_ptr<RangeBasic> makeRange(const Value& value, int additionalRange) {
    const auto [from, to] = value.range(0, 0, 2000);
    return std::make_shared<RangeBasic>(from, to + additionalRange);
}

// Without a preference, the steps stay as BasicAim creates them. For the speed step, false puts
// the highest value first; the health steps pass true to get the lowest first.
std::shared_ptr<BasicAim> makeAiming(const Value* prefers, int every) {
    auto aim = std::make_shared<BasicAim>();
    aim->frequency = every;
    if (prefers) {
        if (prefers->text() != "fastest") prefers->location().fail("only 'fastest' can be preferred");
        aim->steps = {std::make_shared<AimSelectionPair>(AimSelectionPair::SPEED, false)};
    }
    return aim;
}

// Used for the kind of a weapon and for the kinds that an entity withstands. Both become keywords
// that must match, so they share one list of allowed words.
const std::string& weaponKind(const std::string& name, const SourceLocation& location) {
    if (name != "beam" && name != "pulse" && name != "rocket")
        location.fail("the kind must be beam, pulse or rocket");
    return name;
}

// The kind selects the class of the attack, and "splash" selects between two rocket classes.
// Damage, attack types and shot duration are not set here but in makeWeapon, as they don't depend
// on the class.
std::shared_ptr<AttackFactoryAbstract> makeAttack(const Section& weapon) {
    const std::string& kind = weaponKind(weapon.at("kind").word(0), weapon.at("kind").location());
    const Value& shot = weapon.at("shot");
    // "ground" decides the layer, so a beam against both ground and air is drawn in the ground
    // layer.
    const int layer = weapon.at("against").hasWord("ground", "air") ? EFFECT_EARTH : EFFECT_AIR;
    // Beams and pulses differ only in the class of the factory. The lambda is generic and returns
    // the concrete type that it was given. They have one sound, which serves for the shot and for
    // the hit.
    const auto beam = [&](auto factory) {
        factory->definition->id = checkedId(shot, _getFreeShotSettings);
        factory->definition->soundId = factory->definition->explosionSoundId = checkedSound(shot, 1);
        factory->definition->startLayer = factory->definition->goalLayer = factory->definition->laserLayer =
            layer;
        return factory;
    };
    // Returns the concrete type too, because the splash branch below still has to set splashRange,
    // which the basic rocket factory doesn't get.
    const auto rocket = [&](auto factory) {
        factory->definition->id = checkedId(shot, _getFlycShotSettings);
        factory->definition->soundId = checkedSound(shot, 1);
        factory->definition->explosionSoundId = checkedSound(shot, 2);
        return factory;
    };
    if (kind == "beam") return beam(std::make_shared<FreeShotFactoryContinual>());
    if (kind == "pulse") return beam(std::make_shared<AttackFactoryBasic>());
    if (const Value* splash = weapon.find("splash")) {
        auto factory = rocket(std::make_shared<FlyShotFactorySplash>());
        factory->splashRange = splash->number(1, 500);
        return factory;
    }
    return rocket(std::make_shared<FlyShotFactoryBasic>());
}

// Builds the weapon for one level. The level selects the damage from a list, while the additional
// range has already been worked out by fillSettings. The attack factory must exist before the
// damage is set, so both branches create it first.
std::shared_ptr<FireModuleSettings> makeWeapon(const Section& section, int level, int additionalRange,
                                               const CommonSettings& common) {
    auto settings = std::make_shared<FireModuleSettings>();
    FireParts& parts = settings->parts;
    const Value& damage = section.at("damage");
    const auto [least, most] = damage.range(level, 0, 10000);

    if (section.kind == "kamikaze") {
        auto explosion = std::make_shared<AttackFactoryKamikaze>();
        explosion->splashRange = section.at("splash").number(1, 500);
        explosion->animationId = checkedId(section.at("explosion"), _getAnimationSettings);
        explosion->soundId = checkedSound(section.at("explosion"), 1);
        parts.attackFactory = explosion;
        // A kamikaze section has no "against", so its attack types are fixed.
        parts.attackFactory->_getAttackTypes() = {"ground"};
        parts.fireMode = KAMIKAZE_MODE;
    } else {
        parts.attackFactory = makeAttack(section);
        // This assignment replaces the whole list, so the kind must be appended after it. A pulse
        // against ground ends up with "ground" and "pulse".
        parts.attackFactory->_getAttackTypes() = section.at("against").words();
        parts.attackFactory->_getAttackTypes().push_back(
            section.at("kind").word(0));  // units can resist a kind of weapon
        const Value* flight = section.find("flight");
        // The duration means different things for different kinds: with 10, a rocket hits 10 ticks
        // after the shot, and a beam hits again every 10 ticks.
        parts.attackFactory->setShotDuration(flight ? flight->number(1, 200) : 1);
        // The name of a weapon section is its fire mode, as in [weapon 0]. Wrapping it in a Value
        // gives it the same number and range check as other input.
        parts.fireMode = Value(section.name, section.location).number(0, 1);
        // The first word is the power, from 1 to 90, and the second is the duration, from 1 to
        // 1000.
        if (const Value* slows = section.find("slows")) {
            auto effect = std::make_shared<SpecEfSlowPerc>();
            effect->power = slows->number(0, 1, 90);
            effect->duration = slows->number(1, 1, 1000);
            parts.attackFactory->_addSpecialEffect(effect);
        }
    }
    parts.range = makeRange(section.at("reach"), additionalRange);
    parts.fireRate = std::make_shared<BasicFireRate>(section.at("every").number(1, 200));
    parts.attackFactory->_setMinDamage(least);
    parts.attackFactory->_setMaxDamage(most);
    parts.aiming = makeAiming(section.find("prefers"), common.aimInterval);
    // A weapon with a preference may leave its target when a better one appears. The others stay
    // with their target while it is in range.
    parts.finishTargetFirst = !section.find("prefers");
    parts.rotationSpeed = common.turnSpeed;
    parts.targets = std::make_shared<TargetSettings>();
    // An explicit "targets" list wins, for a kamikaze too. Without one, a kamikaze goes for towers
    // and not for units, and an ordinary weapon keeps the defaults of TargetSettings.
    if (const Value* targets = section.find("targets")) {
        parts.targets->unitAsTarget = targets->hasWord("units", "towers");
        parts.targets->towerAsTarget = targets->hasWord("towers", "units");
    } else if (section.kind == "kamikaze") {
        parts.targets->towerAsTarget = true;
        parts.targets->unitAsTarget = false;
    }
    return settings;
}

// Everything that is neither a weapon nor "repair" is taken as "critical" here. That holds because
// isPart lets no other kind through; a new kind of module needs its own branch.
std::shared_ptr<AnonymousModulePair> makeExtraModule(const Section& section, int level, int additionalRange,
                                                     const CommonSettings& common) {
    auto pair = std::make_shared<AnonymousModulePair>();
    if (section.kind == "repair") {
        auto repair = std::make_shared<RepairModuleSettings>();
        std::tie(repair->minHeal, repair->maxHeal) = section.at("heals").range(level, 0, 10000);
        repair->frequency = section.at("every").number(1, 1000);
        // Repairs the entity with the fewest hit points first.
        repair->aiming->steps = {std::make_shared<AimSelectionPair>(AimSelectionPair::HEALTH, true)};
        pair->settings = repair;
    } else {
        auto critical = std::make_shared<SpecEfModuleSettings>();
        critical->effect = common.critical(section.at("chance").number(0, 100));
        pair->settings = critical;
    }
    // Both kinds of module have a reach, so it is set through the common base. The settings must
    // be assigned to the pair before this line.
    pair->settings->range = makeRange(section.at("reach"), additionalRange);
    return pair;
}

std::shared_ptr<ProductionInfo> makeProduction(const EntityType& type, int level,
                                               const Section& towerLevels) {
    const Section& head = type.head;
    auto info = std::make_shared<ProductionInfo>();
    // Price of the step up to the given level. The list starts with the step to level 1, hence the
    // word index to - 1.
    const auto step = [&](int to) { return head.at("next").number(to - 1, 0, MAX_VALUE); };
    info->duration = head.at("ticks").number(1, 10000);
    info->requiredGold = head.at("price").number(0, MAX_VALUE);
    // A higher level costs the base price plus the steps up to it. With price 100 and next "50 70
    // 90", level 2 is worth 100 + 50 + 70 = 220, and its upgrade to level 3 costs 90.
    for (int i = 1; i <= level; ++i) info->requiredGold += step(i);
    info->entityLevel = level;
    info->slotsPerEntity = head.at("slots").number(1, 100);
    info->productionGroup = head.name;
    info->entityName = head.at("title").text();
    info->infopanelText = head.at("text").text();
    if (type.isTower()) {
        const std::string& place = head.at("place").text();
        if (place != "ground" && place != "income")
            head.at("place").location().fail("the place must be ground or income");
        info->buildBit = place == "ground" ? GROUND_BIT : INCOME_BIT;
    } else {
        info->portalDelay = head.at("delay").number(2, 1000);
    }
    // The last level gets no upgrade. A type without "next" has one level, so it never gets here.
    if (level + 1 < type.levels()) {
        auto next = std::make_shared<Upgrade>();
        next->upgradeFactoryId = levelName(head.name, level + 1);
        next->upgradeTime = towerLevels.at("ticks").number(1, 1000);
        // The copy must be made before the price is set. Both upgrades share the target and the
        // time, but the bought one costs gold and the automatic one needs experience instead.
        auto automatic = std::make_shared<Upgrade>(*next);
        next->gold = step(level + 1);
        automatic->entityXP = towerLevels.at("by itself after").number(level, 0, MAX_VALUE);
        info->upgrades = {next};
        info->autoUpgrade = automatic;
    }
    // Goes through weapons and modules alike, in the order of the file. Parts without a text are
    // left out, so an index in this list need not match the index of the part.
    for (const Section& part : type.parts)
        if (const Value* text = part.find("text")) info->fireModesDescriptions.push_back(text->text());
    // For a tower without weapons, the game shows the fifth description.
    if (info->fireModesDescriptions.empty()) info->descriptions.assign(5, info->infopanelText);
    return info;
}

// Reads a list such as "60 beam pulse": 60 % less damage from beams and pulses.
void addResistances(HealthClass& health, const Value& withstands) {
    // The condition lets the loop run at least once. A value of just "60" thus reaches the check
    // of the missing kind instead of passing as a list without resistances.
    for (size_t i = 1; i == 1 || i < withstands.words().size(); ++i) {
        const auto pair = std::make_shared<AttackCoeficientPair>();
        pair->keyword = weaponKind(withstands.word(i), withstands.location());
        pair->bonuses->_addBonus(std::make_shared<Bonus>(withstands.number(0, 1, 99), true));
        health._getAttackCoeficients().push_back(pair);
    }
}

// Fills what units and towers have in common; makeTypes has already set the movement of a unit. It
// runs once per level, and the level affects the name, price, hit points, damage and reach.
void fillSettings(TowerFactorySettings& settings, const EntityType& type, int level,
                  const CommonSettings& common) {
    const Section& head = type.head;
    settings.factoryName = levelName(head.name, level);
    settings.production = makeProduction(type, level, common.towerLevels);

    GuiSettings& gui = *settings.gui;
    gui.controlPanelIconId = drawingOf(head.at("icon"), 0);
    // The tens digit of this number is the group in the control panel, which checkPanelSpace
    // counts.
    gui.itemType = head.at("panel").number(0, 99);
    if (type.isTower()) gui.buildPlaceIconId = drawingOf(head.at("ghost"), 0);
    // Higher levels are reached by upgrading, so the panel offers level 0 alone.
    gui.showInGui = level == 0;
    const Value* locked = head.find("locked");
    gui.lockedInGui = locked && locked->isYes();

    const Value& hitPoints = head.at("hit points");
    settings.hurt->health = std::make_shared<HealthClass>(hitPoints.number(level, 1, MAX_VALUE));
    if (const Value* withstands = head.find("withstands"))
        addResistances(*settings.hurt->health, *withstands);
    const bool flies = type.flies();
    // These are the words that weapons list under "against". A weapon with the attack type
    // "ground" doesn't aim at a flyer marked "air". Towers get no entry here.
    if (!type.isTower()) settings.hurt->immunities = {flies ? "air" : "ground"};
    // The first word is the gold and the second the experience for destroying the entity.
    settings.economic->destroyReward = head.at("reward").number(0, 0, MAX_VALUE);
    settings.economic->destroyRewardXP = head.at("reward").number(1, 0, MAX_VALUE);

    GraphicalDescriptionSettings& picture = *settings.graphical;
    picture.lookId = checkedId(head.at("look"), _getGEntitySettings);
    picture.buildAnimationId = "BUILDING_V2";
    picture.layer = flies ? UNIT_AIR : UNIT_EARTH;
    picture.destroyAnimationId = checkedId(head.at("destroyed"), _getAnimationSettings);
    picture.destroySoundId = checkedSound(head.at("destroyed"), 1);
    picture.kind = type.isTower() ? GraphicalDescriptionSettings::LAND_TOWER
                   : flies        ? GraphicalDescriptionSettings::AIR_UNIT
                                  : GraphicalDescriptionSettings::LAND_UNIT;

    // The growth is linear: with a reach of 10, the levels 0 to 3 get 0, 10, 20 and 30 more.
    // Weapons and modules share it.
    const int additionalRange = common.towerLevels.at("reach").number(0, 100) * level;
    for (const Section& part : type.parts) {
        if (isWeapon(part))
            settings.fire.push_back(makeWeapon(part, level, additionalRange, common));
        else
            settings.extraModules.push_back(makeExtraModule(part, level, additionalRange, common));
    }
}

std::vector<std::shared_ptr<TowerFactorySettings>> makeTypes(const EntityType& type,
                                                             const CommonSettings& common) {
    std::vector<std::shared_ptr<TowerFactorySettings>> made;
    for (int level = 0; level < type.levels(); ++level) {
        if (type.isTower()) {
            made.push_back(std::make_shared<TowerFactorySettings>());
        } else {
            // Units are stored through the pointer type of towers, so the fields that only units
            // have must be set before the unit is added to the list.
            auto unit = std::make_shared<UnitFactorySettings>();
            unit->move->speed = std::make_shared<SpeedClass>(type.head.at("speed").number(1, 20000));
            unit->move->flies = type.flies();
            unit->move->kamikaze =
                std::ranges::any_of(type.parts, [](const Section& part) { return part.kind == "kamikaze"; });
            made.push_back(unit);
        }
        fillSettings(*made.back(), type, level, common);
    }
    // The levels share one section, so the check waits until the last level has been made.
    type.head.failOnUnknownKeys();
    for (const Section& part : type.parts) part.failOnUnknownKeys();
    return made;
}

// The control panel has five columns with two lines. A group of towers takes up to two columns, and a group
// of units takes one.
void checkPanelSpace(const std::vector<EntityType>& types) {
    std::map<std::pair<bool, int>, int> members;  // by group, which is the tens digit of the panel number
    int columns[2] = {};
    for (const EntityType& type : types) {
        const Value& panel = type.head.at("panel");
        // The count includes the current type. Panel numbers 20, 21 and 22 for towers give 1, 2
        // and 3 in group 2.
        const int widest = type.isTower() ? 2 : 1,
                  number = ++members[{type.isTower(), panel.number(0, 99) / 10}];
        // Two lines per column make room for four towers or two units in a group.
        if (number > 2 * widest) panel.location().fail("this group of the control panel is full");
        // The first members of a group fill its upper line, and each of them opens a column. Later
        // ones go below them: three towers take two columns, and two units take one. Towers and
        // units have five columns each.
        if (number <= widest && ++columns[type.isTower()] > 5)
            panel.location().fail("the control panel has no column left for this");
    }
}

using Effects = std::vector<std::shared_ptr<RpgActionPair>>;

// Builds upgrade groups from their sections. It holds references to the types and common settings,
// so both must outlive it, and the list of types must not change meanwhile.
class UpgradeMaker {
public:
    UpgradeMaker(const std::vector<EntityType>& types, const CommonSettings& common)
        : m_types(types), m_common(common) {}

    // A group has exactly five upgrades, under the keys 1 to 5. Each line holds the player level
    // needed, the price in skill points and then the effects.
    std::shared_ptr<RpgUpgradeGroup> group(const Section& section) const {
        const EntityType& type = typeOf(section.at("of").text(), section.at("of").location());
        auto made = std::make_shared<RpgUpgradeGroup>();
        made->groupId = section.name;
        made->category = type.isTower() ? RpgUpgradeGroup::TOWER_UPGRADES : RpgUpgradeGroup::UNIT_UPGRADES;
        std::map<std::string, int> percent;  // change of each property by the group's upgrades so far
        for (int i = 1; i <= 5; ++i) {
            const Value& line = section.at(std::to_string(i));
            auto item = std::make_shared<RpgUpgradeBacis>();
            item->id = std::to_string(i);
            item->groupId = section.name;
            // The suffix counts from 0 and its spelling depends on the category: the first upgrade
            // of a tower gets "_level0", that of a unit "_Level0". The fifth gets "_Stronger" for
            // both.
            const std::string step =
                i == 5 ? "_Stronger" : (type.isTower() ? "_level" : "_Level") + std::to_string(i - 1);
            item->iconId = drawingOf(section.at("icon"), 0, step) + step;
            auto requirement = std::make_shared<RpgRequirement>();
            requirement->needs = {std::make_shared<RpgNeedLevel>(line.number(0, 1, 20))};
            item->requirements = {requirement};
            auto price = std::make_shared<RpgPrice>();
            price->skillPoints = line.number(1, 0, 10);
            item->prices = {price};
            addEffects(*item, type, line);
            for (const auto& effect : item->effects) {
                const auto placed =
                    std::dynamic_pointer_cast<RpgSettingsForPlacerOnFactory>(effect->settings);
                // An upgrade adds the same bonus for each level of a tower. Taking just the
                // factory of level 0 counts it once. Flat bonuses and effects on other types don't
                // enter the sum.
                if (!placed || placed->factoryName != type.head.name || !placed->bonus->percentual) continue;
                // One amount can't go below -99, but a sum can. With -60% in the first upgrade and
                // -40% in the third, the total is -100 and the third line fails.
                if ((percent[placed->placer] += placed->bonus->amount) <= -100)
                    line.location().fail("together with the earlier upgrades, nothing would be left");
            }
            made->upgrades.push_back(item);
        }
        section.failOnUnknownKeys();
        return made;
    }

private:
    const EntityType& typeOf(const std::string& name, const SourceLocation& location) const {
        for (const EntityType& type : m_types)
            if (type.head.name == name) return type;
        location.fail("there is no unit or tower '" + name + "'");
    }

    // Reads a list of effects, such as "damage +25%, range +15".
    void addEffects(RpgUpgradeBacis& item, const EntityType& type, const Value& line) const {
        std::vector<std::string> texts;
        // Skips the level and the skill points, which group() has read before. The rest is joined
        // again because commas, not spaces, separate the effects.
        std::istringstream effects(
            fmt::format("{}", fmt::join(line.words().begin() + 2, line.words().end(), " ")));
        for (std::string effect; std::getline(effects, effect, ',');) {
            // The words are copied, since the Value that they come from is gone after this
            // statement.
            const std::vector<std::string> words = Value(effect, line.location()).words();
            const std::string text =
                words.empty() ? "" : addEffect(item.effects, type, words, line.location());
            if (!text.empty()) texts.push_back(text);
        }
        // "announce" adds an effect but returns no text, so it can't be the sole content of an
        // upgrade.
        if (texts.empty()) line.location().fail("the upgrade does nothing");
        item.description = fmt::format("{}. {}", fmt::join(texts, ", "), type.head.at("text").text());
    }

    // Adds one effect to the list and returns its text for the player, or an empty text if there
    // is nothing to show. The first word selects the effect.
    std::string addEffect(Effects& effects, const EntityType& type, const std::vector<std::string>& words,
                          const SourceLocation& location) const {
        const std::string& title = type.head.at("title").text();
        const std::string& what = words[0];
        const auto word = [&](size_t index, const char* wanted) -> const std::string& {
            if (index >= words.size()) location.fail("'" + what + "' needs " + wanted);
            return words[index];
        };
        if (what == "unlock") {
            auto settings = std::make_shared<UnlockControlPanelSettings>();
            // The name of level 0 is enough, as higher levels don't appear in the control panel.
            settings->factoryName = type.head.name;
            add(effects, "world.actions.otherActions.UnlockControlPanelAction", settings);
            if (!type.isTower()) warnOpponent(effects, type);
            return "Unlocks " + title;
        }
        if (what == "announce") {
            auto message = std::make_shared<UserNotificationSettings>();
            message->messageSender = "TUTORIAL";
            message->messageText = word(1, "a message");
            message->messageType = 1;  // not displayed; the tutorial reacts to it
            add(effects, "world.actions.rpgActions.ActionNotifyAboutChange", message);
            return {};
        }
        // "unlock" has no second word, so it must be handled before this line.
        const std::string& by = word(1, "an amount");
        if (what == "critical") {
            const EntityType& other = typeOf(word(2, "a tower"), location);
            // The bonus of 0 changes nothing by itself; the critical effect does the work. In
            // "critical 5% Gun", the receiver is the named type and not the one that the group
            // belongs to.
            addPropertyEffects(effects, other, location, "Critical", std::make_shared<Bonus>(0, false),
                               m_common.critical(amount(by, location).first));
            return fmt::format("{}: {} chance of a critical hit", other.head.at("title").text(), by);
        }
        if (what == "all") {
            if (by != "ranges") location.fail("'all' must be followed by 'ranges'");
            auto settings = std::make_shared<RangeBoostSettings>();
            const std::string& additionalRange = word(2, "an amount");
            settings->bonus = std::make_shared<Bonus>(amount(additionalRange, location).first, false);
            add(effects, "world.actions.rpgActions.RangeBoostAction", settings);
            return "All towers: range " + additionalRange;
        }
        // Maps the word in the file to the end of the placer's name and to the text for the
        // player. "rate" is shown as the time between shots and "armour" as the damage taken, so
        // negative amounts are the improvements there.
        static const std::map<std::string, std::pair<const char*, const char*>> STATS = {
            {"damage", {"DamageBoth", "damage"}},
            {"range", {"Range", "range"}},
            {"rate", {"FireRate", "time between shots"}},
            {"armour", {"Armor", "damage taken"}},
        };
        const auto stat = STATS.find(what);
        if (stat == STATS.end()) location.fail("unknown effect '" + what + "'");
        const auto [size, percent] = amount(by, location);
        addPropertyEffects(effects, type, location, stat->second.first,
                           std::make_shared<Bonus>(size, percent), nullptr);
        return fmt::format("{}: {} {}", title, stat->second.second, by);
    }

    // Warns the opponent that the player can send a new type of unit.
    static void warnOpponent(Effects& effects, const EntityType& type) {
        auto message = std::make_shared<UserNotificationSettings>();
        message->toOponents = true;
        message->soundId = "Gui_chat";
        message->messageSender = UserNotificationSettings::SENDER_EMPTY;
        message->messageText =
            fmt::format("{} can send the {} now{}", UserNotificationSettings::OWNER_NAME,
                        type.head.at("title").text(), type.flies() ? ": have anti-air ready." : ".");
        add(effects, "world.actions.rpgActions.ActionNotifyAboutChange", message);
    }

    // Splits an amount into number and unit: "+25%" gives 25 and true, "-10" gives -10 and false.
    // The percent sign goes first, then the plus, so a lone "+%" is left empty and fails. The word
    // must not be empty on entry.
    static std::pair<int, bool> amount(std::string word, const SourceLocation& location) {
        const bool percent = word.back() == '%';
        if (percent) word.pop_back();
        if (word.starts_with('+')) word.erase(0, 1);
        if (word.empty()) location.fail("an amount is missing");
        return {Value(word, location).number(-99, 500), percent};
    }

    static void add(Effects& effects, const std::string& action, std::shared_ptr<IRpgSettings> settings) {
        effects.push_back(std::make_shared<RpgActionPair>(action, std::move(settings)));
    }

    // Adds the effect to existing and future entities of all levels of the type, and to towers that are being
    // built.
    static void addPropertyEffects(Effects& effects, const EntityType& type, const SourceLocation& location,
                                   const std::string& stat, std::shared_ptr<Bonus> bonus,
                                   std::shared_ptr<ISpecialEffect> effect) {
        // Armour works without a weapon; the other properties need one. Repair and critical
        // modules don't count.
        if (stat != "Armor" && std::ranges::none_of(type.parts, isWeapon))
            location.fail("'" + type.head.name + "' has no weapon");
        for (int level = 0; level < type.levels(); ++level) {
            // Generic because the two settings classes have different prefixes for the placer. The
            // settings of all levels point to the same bonus and effect objects, so a change to
            // one would show in all.
            const auto settings = [&](auto made) {
                made->factoryName = levelName(type.head.name, level);
                made->bonus = bonus;
                made->effect = effect;
                made->placer = made->prefix() + stat;
                return made;
            };
            const std::string actions = "world.actions.rpgActions.";
            add(effects, actions + "ActionRpgUpgradeFactory",
                settings(std::make_shared<RpgSettingsForPlacerOnFactory>()));
            const auto onEntity = settings(std::make_shared<RpgSettingsForPlacerOnEntity>());
            add(effects, actions + "ActionRpgUpgradeEntity", onEntity);
            if (type.isTower()) add(effects, actions + "ActionRpgUpgradeBuildingTower", onEntity);
        }
    }

    const std::vector<EntityType>& m_types;
    const CommonSettings& m_common;
};

// The upgrade centre has three lines for six groups each. Unit upgrades begin on a new line.
void checkUpgradeCentreSpace(const std::vector<std::shared_ptr<RpgUpgradeGroup>>& groups,
                             const std::vector<Section>& sections) {
    std::map<int, int> members;  // number of upgrade groups in each category
    int lines = 0;
    // The 1st, 7th and 13th group of a category open a line. Seven tower groups take two lines and
    // leave one for units. Groups and sections have the same order, so the index finds the place
    // to report.
    for (size_t i = 0; i < groups.size(); ++i)
        if (members[groups[i]->category]++ % 6 == 0 && ++lines > 3)
            sections[i].location.fail("the upgrade centre has no line left for this");
}

std::shared_ptr<LevelTemplatesKeeper> makeLevels(const Section& section) {
    auto keeper = std::make_shared<LevelTemplatesKeeper>();
    const Value& experience = section.at("experience");
    const int twoFrom = section.at("two points from").number(1, 100);
    int before = -1;
    for (size_t i = 0; i < experience.words().size(); ++i) {
        auto level = std::make_shared<RpgLevelTemplate>();
        level->level = static_cast<int>(i) + 1;
        // The first level must need 0 experience, and each later one more than the level before.
        // After "0 100", the third number must be at least 101.
        level->xpRequirement->experience =
            experience.number(i, i == 0 ? 0 : before + 1, i == 0 ? 0 : MAX_VALUE);
        before = level->xpRequirement->experience;
        if (i > 0) {
            auto reward = std::make_shared<RpgRewardBasic>();
            // Level 1 gives no points. With "two points from" set to 10, levels 2 to 9 give one
            // point and later ones two.
            reward->skillPoints = level->level >= twoFrom ? 2 : 1;
            level->rewards = {reward};
        }
        keeper->levels.push_back(level);
    }
    section.failOnUnknownKeys();
    return keeper;
}

std::shared_ptr<EconomicConfig> makeEconomy(const Section& section) {
    auto economy = std::make_shared<EconomicConfig>();
    economy->defaultIncome = section.at("income").real(0, 100);
    economy->sellCoeficient = section.at("sale").real(0, 1);
    economy->finishReward = section.at("arrival").number(0, 0, MAX_VALUE);
    economy->finishRewardXP = section.at("arrival").number(1, 0, MAX_VALUE);
    economy->initialLifes = section.at("lives").number(1, 1000);
    economy->econBonusCoef = section.at("income place").number(1, 100);
    return economy;
}

// Reads the same [economy] section as makeEconomy. Neither checks for unknown keys, as each would
// miss those of the other; makeBattleConfig does it after both.
SideRules makeRules(const Section& section) {
    SideRules rules;
    rules.gold = section.at("gold").number(0, MAX_VALUE);
    rules.towerSlots = section.at("tower slots").number(1, 10000);
    rules.unitSlots = section.at("unit slots").number(1, 10000);
    rules.saleDuration = section.at("sale time").real(0, 10);
    return rules;
}

// Returns whether the section describes a weapon or module of the unit or tower above it.
bool isPart(const Section& section) {
    return isWeapon(section) || section.kind == "repair" || section.kind == "critical";
}

// The first file defines the sections and later files change them. The order of the first file is
// kept, because a part belongs to the unit or tower before it.
std::vector<Section> readAll(const std::vector<std::string>& files) {
    std::vector<Section> all;
    for (const std::string& file : files)
        for (Section& section : readSections(file)) {
            // Compares addresses, not names, so a file that is listed twice counts as a change the
            // second time.
            const bool changes = &file != &files.front();
            const auto same = std::ranges::find_if(all, [&](const Section& other) {
                return other.kind == section.kind && other.name == section.name;
            });
            const std::string head =
                "[" + section.kind + (section.name.empty() ? "]" : " " + section.name + "]");
            // Parts can't be picked out by kind and name, since many weapons share a name such as
            // 0. The practice section is read from a single file by makeHumanSettings, so a change
            // here would have no effect.
            if (changes && (isPart(section) || section.kind == PRACTICE))
                section.location.fail(head + " can't be changed here");
            // Added without a search for duplicates, because names of parts repeat from one unit
            // to the next.
            if (isPart(section)) {
                all.push_back(std::move(section));
            } else if (changes) {
                if (same == all.end()) section.location.fail("there is no " + head + " to change");
                // The merged section stays at its place, so the parts after it still belong to it.
                same->mergeOver(section);
            } else {
                if (same != all.end()) section.location.fail(head + " is defined twice");
                all.push_back(std::move(section));
            }
        }
    return all;
}

}  // namespace

std::unique_ptr<EmptyBattleConfig> makeBattleConfig(const std::vector<std::string>& files) {
    auto config = std::make_unique<EmptyBattleConfig>();
    // Cleared so that the check near the end can tell whether there was an [economy] section.
    config->economy = nullptr;
    std::vector<EntityType> types;
    std::vector<Section> upgrades;
    std::optional<Section> towerLevels, combat;
    std::shared_ptr<LevelTemplatesKeeper> levels;
    for (Section& section : readAll(files)) {
        // Refers into the section, so it must not be read after a branch has moved the section
        // away.
        const std::string& kind = section.kind;
        if (kind == "economy") {
            config->economy = makeEconomy(section);
            config->rules = makeRules(section);
            section.failOnUnknownKeys();
        } else if (kind == "levels") {
            levels = makeLevels(section);
        } else if (kind == "rise") {
            towerLevels = std::move(section);
        } else if (kind == "combat") {
            combat = std::move(section);
        } else if (kind == "upgrades") {
            upgrades.push_back(std::move(section));
        } else if (kind == "unit" || kind == "tower") {
            types.push_back({std::move(section), {}});
        } else if (isPart(section)) {
            if (types.empty()) section.location.fail("a weapon must follow its unit or tower");
            // The part goes to the type read last, which relies on the order that readAll keeps.
            types.back().parts.push_back(std::move(section));
        } else if (kind != PRACTICE) {
            section.location.fail("unknown kind of section '" + kind + "'");
        }
    }
    if (!towerLevels) throw SourceError(files.front() + ": there is no [rise]");
    if (!combat) throw SourceError(files.front() + ": there is no [combat]");
    const CommonSettings common(std::move(*towerLevels), *combat);
    std::set<std::string> names;
    for (const EntityType& type : types) {
        // readAll compares kind and name, so a unit and a tower of the same name get past it.
        // Factories and upgrades go by the name alone, so it must be unique across both.
        if (!names.insert(type.head.name).second)
            type.head.location.fail("'" + type.head.name + "' is defined twice");
        for (auto& made : makeTypes(type, common)) config->settings.push_back(std::move(made));
    }
    // Must follow the loop, because the types look up these keys while they are made.
    common.towerLevels.failOnUnknownKeys();
    checkPanelSpace(types);
    // From here on, the list of types must stay unchanged, as the maker refers to it.
    const UpgradeMaker maker(types, common);
    std::vector<std::shared_ptr<RpgUpgradeGroup>> groups;
    for (const Section& section : upgrades) groups.push_back(maker.group(section));
    checkUpgradeCentreSpace(groups, upgrades);
    if (!levels) throw SourceError(files.front() + ": there is no [levels]");
    if (!config->economy) throw SourceError(files.front() + ": there is no [economy]");
    // The groups are moved away, so the check of the upgrade centre has to come before.
    config->rpg = std::make_shared<RpgLogic>(std::move(groups), levels);
    return config;
}

// Takes the first [practice] section of the file and ignores the others. The remaining kinds of
// section are skipped here, just as makeBattleConfig skips this one.
HumanPlayerSettings makeHumanSettings(const std::string& file) {
    for (const Section& section : readSections(file)) {
        if (section.kind != PRACTICE) continue;
        HumanPlayerSettings settings;
        settings.initialMoney = section.at("gold").number(0, MAX_VALUE);
        settings.lives = section.at("lives").number(1, 1000);
        section.failOnUnknownKeys();
        return settings;
    }
    throw SourceError(file + ": there is no [practice]");
}

}  // namespace qor::bake
