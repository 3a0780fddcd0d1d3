/*
 * Checks which battle configurations are accepted, and what a file turns into when it is read. A
 * complete, valid configuration is built in memory, changed in one place and written to bytes;
 * reading them then either fails with a DataError, whose text is compared, or gives a
 * configuration whose values are checked. Some tests change the objects before writing, others the
 * bytes of the finished file. The class aliases must be registered before a configuration is
 * written or read, and the game's speed is global state that is reset after each test.
 */
#include <gmock/gmock.h>

#include "base/amf/compression.h"
#include "battle_fixture.h"
#include "world/config/battle_config.h"
#include "world/upgrades/effects.h"

using namespace qor;

namespace {

// A valid configuration with an object of every kind. The test cases damage its parts.
struct ConfigParts {
    // The pointers below stay shared with the objects inside `config`, so a change made through
    // one of them ends up in the written file.
    EmptyBattleConfig config;
    std::shared_ptr<FireModuleSettings> gun = weapon<AttackFactoryBasic>(10, 30, 100);
    std::shared_ptr<RepairModuleSettings> repair = std::make_shared<RepairModuleSettings>();
    std::shared_ptr<SpecEfSlowPerc> slow = std::make_shared<SpecEfSlowPerc>();
    std::shared_ptr<Upgrade> upgrade = std::make_shared<Upgrade>();
    std::shared_ptr<TowerFactorySettings> tower = towerType("Tower", 100);
    std::shared_ptr<UnitFactorySettings> unit = unitType("Unit", 50, 2400);
    std::shared_ptr<RpgUpgradeBacis> item = std::make_shared<RpgUpgradeBacis>();
    std::shared_ptr<RpgSettingsForPlacerOnFactory> effect = std::make_shared<RpgSettingsForPlacerOnFactory>();

    ConfigParts() {
        slow->power = 30;
        slow->duration = 60;
        // The slow hangs on the weapon and the weapon on the tower, so a check has to descend
        // through both to find a bad duration.
        gun->parts.attackFactory->_addSpecialEffect(slow);
        auto extra = std::make_shared<AnonymousModulePair>();
        extra->settings = repair;
        // The tower is upgraded to itself, which is enough for the rule that the target must exist
        // and be a tower.
        upgrade->upgradeFactoryId = "Tower";
        tower->fire = {gun};
        tower->extraModules = {extra};
        tower->production->upgrades = {upgrade};
        // The order counts: the test of the durations expects the tower at index 0 and the unit at
        // index 1.
        config.settings = {tower, unit};
        effect->bonus = std::make_shared<Bonus>(10, true);
        effect->placer = "PlacerRange";
        item->prices = {std::make_shared<RpgPrice>()};
        item->effects = {
            std::make_shared<RpgActionPair>("world.actions.rpgActions.ActionRpgUpgradeAllFactories", effect)};
        auto group = std::make_shared<RpgUpgradeGroup>();
        group->upgrades = {item};
        config.rpg = std::make_shared<RpgLogic>(std::vector{group}, std::make_shared<LevelTemplatesKeeper>());
    }
};

// Returns the reason why the file is refused, or an empty text.
std::string refusal(const amf::Bytes& file) {
    // Only a DataError counts as a refusal. Another exception leaves the function and makes the
    // test fail.
    try {
        readBattleConfig(file);
        return {};
    } catch (const DataError& error) {
        return error.what();
    }
}

// Packs content as a configuration file stores it: compressed, and the result wrapped in a
// ByteArray.
amf::Bytes fileOf(const amf::Bytes& content) {
    return amf::toBytes(amf::Value(std::make_shared<amf::ByteArray>(amf::compress(content))));
}

class ConfigTest : public testing::Test {
protected:
    ConfigTest() { registerBattleAliases(); }
    ~ConfigTest() override { GameConfig::reset(); }
};

}  // namespace

TEST_F(ConfigTest, ConfigThatWouldBreakABattleIsRefused) {
    // Lambdas without captures convert to plain function pointers. The reason is only a part of
    // the message, which may begin with the name of the tower or unit.
    const struct {
        void (*damage)(ConfigParts&);
        const char* reason;
    } cases[] = {
        {[](ConfigParts& parts) { parts.gun->parts.fireRate->_setBasicRate(0); },
         "Tower: a weapon must fire every 1 to 200"},
        {[](ConfigParts& parts) { parts.gun->parts.fireRate->_setBasicRate(201); },
         "a weapon must fire every 1 to 200"},
        {[](ConfigParts& parts) { parts.gun->parts.aiming->frequency = 0; },
         "a weapon must aim every 1 to 200"},
        {[](ConfigParts& parts) { parts.gun->parts.rotationSpeed = 0; }, "a weapon must turn by at least"},
        {[](ConfigParts& parts) { parts.gun->parts.attackFactory->setShotDuration(-1); },
         "the duration of a shot must be at least 0"},
        {[](ConfigParts& parts) { parts.slow->duration = -1; }, "a slow that is over before it begins"},
        {[](ConfigParts& parts) { parts.repair->frequency = 0; },
         "the repair interval must be at least 1 tick"},
        {[](ConfigParts& parts) { parts.tower->production->duration = 0; },
         "the build duration must be at least 1"},
        {[](ConfigParts& parts) { parts.unit->production->portalDelay = -1; },
         "Unit: the portal delay must be at least 0"},
        {[](ConfigParts& parts) { parts.unit->hurt->health->_setMaxHitPoints(0); },
         "hit points must be at least 1"},
        {[](ConfigParts& parts) { parts.unit->factoryName = "  "; }, "FactoryName is invalid"},
        {[](ConfigParts& parts) { parts.upgrade->upgradeFactoryId = "Towr"; },
         "an upgrade leads to a tower that doesn't exist"},
        {[](ConfigParts& parts) { parts.upgrade->upgradeFactoryId = "Unit"; },
         "an upgrade leads to a tower that doesn't exist"},
        {[](ConfigParts& parts) { parts.tower->production->autoUpgrade = std::make_shared<Upgrade>(); },
         "an upgrade leads to a tower that doesn't exist"},
        {[](ConfigParts& parts) { parts.item->prices.clear(); }, "has no price"},
        {[](ConfigParts& parts) { parts.effect->placer = "PlacerLuck"; }, "unknown placer 'PlacerLuck'"},
        {[](ConfigParts& parts) { parts.effect->placer = "PlacerCritical"; },
         "'PlacerCritical' needs an effect"},
        {[](ConfigParts& parts) { parts.item->effects[0]->actionClassAlias = "Luck"; },
         "unknown effect 'Luck'"},
        // Missing objects:
        {[](ConfigParts& parts) { parts.tower->hurt = nullptr; },
         "expected a HurtModuleSettings, but found null"},
        {[](ConfigParts& parts) { parts.gun->parts.attackFactory = nullptr; },
         "expected a AttackFactoryAbstract, but found null"},
        {[](ConfigParts& parts) { parts.unit->move = nullptr; },
         "expected a MoveModuleSettings, but found null"},
        {[](ConfigParts& parts) { parts.config.economy = nullptr; },
         "expected a EconomicConfig, but found null"},
    };
    // Without this check, a fault in the undamaged configuration could pass for the effect of a
    // case.
    EXPECT_EQ(refusal(writeBattleConfig(ConfigParts().config)), "");
    for (const auto& [damage, reason] : cases) {
        // Each case gets new parts, since the damage would otherwise add up from case to case.
        ConfigParts parts;
        damage(parts);
        // Writing happens before `refusal` is entered, so it must cope with damaged parts, even
        // null ones. The refusal has to come from reading.
        EXPECT_THAT(refusal(writeBattleConfig(parts.config)), testing::HasSubstr(reason));
    }
}

TEST_F(ConfigTest, ConfigWithoutSideRulesGetsTheDefaults) {
    // The configuration object is written directly instead of with `writeBattleConfig`, so nothing
    // follows it in the content.
    amf::Bytes content = amf::toBytes(ConfigParts().config);
    for (const size_t extraBytes : {0, 2, 20}) {  // unknown bytes after the configuration
        // The zero bytes add up over the rounds: 0, then 2, then 22.
        content.resize(content.size() + extraBytes);
        const auto config = readBattleConfig(fileOf(content));
        EXPECT_EQ(config->rules.gold, 1000);
        EXPECT_EQ(config->rules.unitSlots, 130);
    }
}

TEST_F(ConfigTest, DamagedFilesAreRefused) {
    // Unpacks the content, so that the cases below can change chosen bytes before `fileOf`
    // compresses it again.
    const amf::Bytes valid = amf::decompress(
        amf::fromBytes<amf::ByteArray>(writeBattleConfig(ConfigParts().config))->bytes, 1 << 20);
    // Overwrites bytes of the file, `offset` bytes after the start of `text`.
    const auto changed = [&](const std::string& text, size_t offset, std::string_view by) {
        // Works on a copy, which keeps `valid` intact for the next case. The first occurrence of
        // `text` is used, and it must exist.
        amf::Bytes bytes = valid;
        const auto at = std::search(bytes.begin(), bytes.end(), text.begin(), text.end());
        EXPECT_NE(at, bytes.end());
        std::copy(by.begin(), by.end(), at + static_cast<long>(offset));
        return fileOf(bytes);
    };
    const std::string root = "EmptyBattleConfig";
    EXPECT_EQ(refusal(fileOf(valid)), "");
    // The four bytes after the class name hold the length of a list. With all bits set they are
    // -1.
    EXPECT_THAT(refusal(changed(root, root.size(), "\xff\xff\xff\xff")), "a list has a negative length");
    // This length is 2147483647, the largest positive one. It must be refused too, but the message
    // is left open.
    EXPECT_NE(refusal(changed(root, root.size(), "\x7f\xff\xff\xff")), "");
    // The new name is as long as the old one, so only the alias is wrong and the data after it
    // keeps its place.
    EXPECT_THAT(refusal(changed("FireModuleSettings", 0, "Wire")),
                testing::HasSubstr("WireModuleSettings' isn't the alias of a record"));
    EXPECT_THAT(refusal(fileOf({valid.begin(), valid.end() - 5})), "unexpected end of data");
    // The content is neither compressed nor wrapped here, so the reader meets the configuration
    // object where it expects the ByteArray.
    EXPECT_THAT(refusal(valid), testing::HasSubstr("expected a ByteArray, but found"));
    // Here the wrapping is right, but the bytes inside were never compressed.
    EXPECT_NE(refusal(amf::toBytes(amf::Value(std::make_shared<amf::ByteArray>(valid)))), "");
    // A well-formed file whose outermost object has the wrong type.
    EXPECT_THAT(refusal(fileOf(amf::toBytes(*ConfigParts().unit))),
                testing::HasSubstr("expected a EmptyBattleConfig, but found"));
    EXPECT_NE(refusal({}), "");
}

// At 24 ticks a second, a duration of 5 ticks in the file becomes 4, rounded down, but to at least 1. Copying
// an object doesn't convert its durations again.
TEST_F(ConfigTest, DurationsAreConvertedToTheBattlesSpeed) {
    ConfigParts parts;
    parts.tower->production->duration = 100;
    parts.unit->production->duration = 1;
    parts.unit->production->portalDelay = 3;
    parts.upgrade->upgradeTime = 10;
    parts.upgrade->time = 100;  // the tower's minimum age, which isn't converted to the battle's speed
    parts.gun->parts.attackFactory->setShotDuration(30);
    const amf::Bytes file = writeBattleConfig(parts.config);
    // The conversion happens while reading, so the speed must be set before `readBattleConfig`.
    // The file has already been written at that point.
    GameConfig::_setFrameRate(24);
    const auto config = readBattleConfig(file);
    const TowerFactorySettings &tower = *config->settings[0], &unit = *config->settings[1];
    // The factor is 24 / 30 = 0.8. The build duration of 100 becomes 80, the unit's 1 would become
    // 0 and is raised to 1, and the portal delay of 3 becomes 2.4, cut to 2.
    EXPECT_EQ(tower.production->duration, 80);
    EXPECT_EQ(unit.production->duration, 1);
    EXPECT_EQ(unit.production->portalDelay, 2);
    EXPECT_EQ(tower.production->upgrades[0]->upgradeTime, 8);
    EXPECT_EQ(tower.production->upgrades[0]->time, 100);
    const AttackFactoryAbstract& shots = *tower.fire[0]->parts.attackFactory;
    EXPECT_EQ(shots._getShotDuration(), 24);
    // A second conversion would turn 24 into 19.
    EXPECT_EQ(amf::deepCopy(shots)->_getShotDuration(), 24);
}
