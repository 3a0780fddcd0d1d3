#include <gmock/gmock.h>

#include "base/amf/zip.h"
#include "battle_fixture.h"
#include "world/config/battle_config.h"
#include "world/upgrades/effects.h"

using namespace qor;

namespace {

// One of everything that a configuration can hold, with the parts that the cases below break.
struct Sound {
    EmptyBattleConfig config;
    std::shared_ptr<FireModuleSettings> gun = weapon<AttackFactoryBasic>(10, 30, 100);
    std::shared_ptr<RepairModuleSettings> repair = std::make_shared<RepairModuleSettings>();
    std::shared_ptr<SpecEfSlowPerc> slow = std::make_shared<SpecEfSlowPerc>();
    std::shared_ptr<Upgrade> upgrade = std::make_shared<Upgrade>();
    std::shared_ptr<TowerFactorySettings> tower = towerType("Tower", 100);
    std::shared_ptr<UnitFactorySettings> unit = unitType("Unit", 50, 2400);
    std::shared_ptr<RpgUpgradeBacis> item = std::make_shared<RpgUpgradeBacis>();
    std::shared_ptr<RpgSettingsForPlacerOnFactory> effect = std::make_shared<RpgSettingsForPlacerOnFactory>();

    Sound() {
        slow->power = 30;
        slow->duration = 60;
        gun->parts.attackFactory->_addSpecialEffect(slow);
        auto extra = std::make_shared<AnonymousModulePair>();
        extra->settings = repair;
        upgrade->upgradeFactoryId = "Tower";
        tower->fire = {gun};
        tower->extraModules = {extra};
        tower->production->upgrades = {upgrade};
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

// Why the file is refused; empty when it isn't.
std::string refusal(const amf::Bytes& file) {
    try {
        readBattleConfig(file);
        return {};
    } catch (const DataError& error) {
        return error.what();
    }
}

amf::Bytes fileOf(const amf::Bytes& content) {
    return amf::toBytes(amf::Value(std::make_shared<amf::ByteArray>(amf::pack(content))));
}

class ConfigTest : public testing::Test {
protected:
    ConfigTest() { registerBattleAliases(); }
    ~ConfigTest() override { GameConfig::reset(); }
};

}  // namespace

TEST_F(ConfigTest, WhatWouldStopABattleIsRefused) {
    const struct {
        void (*breakIt)(Sound&);
        const char* reason;
    } cases[] = {
        {[](Sound& all) { all.gun->parts.fireRate->_setBasicRate(0); },
         "Tower: a weapon must fire every 1 to 200"},
        {[](Sound& all) { all.gun->parts.fireRate->_setBasicRate(201); }, "a weapon must fire every 1 to 200"},
        {[](Sound& all) { all.gun->parts.aiming->frequency = 0; }, "a weapon must aim every 1 to 200"},
        {[](Sound& all) { all.gun->parts.rotationSpeed = 0; }, "a weapon must turn by at least"},
        {[](Sound& all) { all.gun->parts.attackFactory->setShotDuration(-1); }, "the duration of a shot must be at least 0"},
        {[](Sound& all) { all.slow->duration = -1; }, "a slow that is over before it begins"},
        {[](Sound& all) { all.repair->frequency = 0; }, "the repair interval must be at least 1 tick"},
        {[](Sound& all) { all.tower->production->duration = 0; }, "the build duration must be at least 1"},
        {[](Sound& all) { all.unit->production->portalDelay = -1; }, "Unit: the portal delay must be at least 0"},
        {[](Sound& all) { all.unit->hurt->health->_setMaxHitPoints(0); }, "hit points must be at least 1"},
        {[](Sound& all) { all.unit->factoryName = "  "; }, "FactoryName is invalid"},
        {[](Sound& all) { all.upgrade->upgradeFactoryId = "Towr"; },
         "an upgrade leads to a tower that doesn't exist"},
        {[](Sound& all) { all.upgrade->upgradeFactoryId = "Unit"; },
         "an upgrade leads to a tower that doesn't exist"},
        {[](Sound& all) { all.tower->production->autoUpgrade = std::make_shared<Upgrade>(); },
         "an upgrade leads to a tower that doesn't exist"},
        {[](Sound& all) { all.item->prices.clear(); }, "has no price"},
        {[](Sound& all) { all.effect->placer = "PlacerLuck"; }, "unknown placer 'PlacerLuck'"},
        {[](Sound& all) { all.effect->placer = "PlacerCritical"; },
         "'PlacerCritical' needs an effect"},
        {[](Sound& all) { all.item->effects[0]->actionClassAlias = "Luck"; }, "unknown effect 'Luck'"},
        // Objects that are missing.
        {[](Sound& all) { all.tower->hurt = nullptr; }, "null where a HurtModuleSettings belongs"},
        {[](Sound& all) { all.gun->parts.attackFactory = nullptr; },
         "null where a AttackFactoryAbstract belongs"},
        {[](Sound& all) { all.unit->move = nullptr; }, "null where a MoveModuleSettings belongs"},
        {[](Sound& all) { all.config.economy = nullptr; }, "null where a EconomicConfig belongs"},
    };
    EXPECT_EQ(refusal(writeBattleConfig(Sound().config)), "");
    for (const auto& [breakIt, reason] : cases) {
        Sound all;
        breakIt(all);
        EXPECT_THAT(refusal(writeBattleConfig(all.config)), testing::HasSubstr(reason));
    }
}

TEST_F(ConfigTest, TheRulesOfASideMayBeMissing) {
    amf::Bytes content = amf::toBytes(Sound().config);
    for (const size_t strange : {0, 2, 20}) {  // bytes behind it
        content.resize(content.size() + strange);
        const auto config = readBattleConfig(fileOf(content));
        EXPECT_EQ(config->rules.gold, 1000);
        EXPECT_EQ(config->rules.unitSlots, 130);
    }
}

TEST_F(ConfigTest, BrokenBytesAreRefused) {
    const amf::Bytes sound =
        amf::unpack(amf::fromBytes<amf::ByteArray>(writeBattleConfig(Sound().config))->bytes, 1 << 20);
    // Overwrites what follows a text in the file, or the text itself.
    const auto changed = [&](const std::string& text, size_t offset, std::string_view by) {
        amf::Bytes bytes = sound;
        const auto at = std::search(bytes.begin(), bytes.end(), text.begin(), text.end());
        EXPECT_NE(at, bytes.end());
        std::copy(by.begin(), by.end(), at + static_cast<long>(offset));
        return fileOf(bytes);
    };
    const std::string root = "EmptyBattleConfig";
    EXPECT_EQ(refusal(fileOf(sound)), "");
    EXPECT_THAT(refusal(changed(root, root.size(), "\xff\xff\xff\xff")), "a list of less than nothing");
    EXPECT_NE(refusal(changed(root, root.size(), "\x7f\xff\xff\xff")), "");
    EXPECT_THAT(refusal(changed("FireModuleSettings", 0, "Wire")),
                testing::HasSubstr("WireModuleSettings' is no record that can be read here"));
    EXPECT_THAT(refusal(fileOf({sound.begin(), sound.end() - 5})), "the data end too early");
    EXPECT_THAT(refusal(sound), testing::HasSubstr("where a ByteArray belongs"));
    EXPECT_NE(refusal(amf::toBytes(amf::Value(std::make_shared<amf::ByteArray>(sound)))), "");
    EXPECT_THAT(refusal(fileOf(amf::toBytes(*Sound().unit))),
                testing::HasSubstr("where a EmptyBattleConfig belongs"));
    EXPECT_NE(refusal({}), "");
}

// 24 ticks a second: 4 for 5 in the file, cut, but never none. Copies keep what they have.
TEST_F(ConfigTest, TimesFollowTheSpeedOfTheBattle) {
    Sound all;
    all.tower->production->duration = 100;
    all.unit->production->duration = 1;
    all.unit->production->portalDelay = 3;
    all.upgrade->upgradeTime = 10;
    all.upgrade->time = 100;  // how long the tower has stood: as it is
    all.gun->parts.attackFactory->setShotDuration(30);
    const amf::Bytes file = writeBattleConfig(all.config);
    GameConfig::_setFrameRate(24);
    const auto config = readBattleConfig(file);
    const TowerFactorySettings &tower = *config->settings[0], &unit = *config->settings[1];
    EXPECT_EQ(tower.production->duration, 80);
    EXPECT_EQ(unit.production->duration, 1);
    EXPECT_EQ(unit.production->portalDelay, 2);
    EXPECT_EQ(tower.production->upgrades[0]->upgradeTime, 8);
    EXPECT_EQ(tower.production->upgrades[0]->time, 100);
    const AttackFactoryAbstract& shots = *tower.fire[0]->parts.attackFactory;
    EXPECT_EQ(shots._getShotDuration(), 24);
    EXPECT_EQ(amf::copy(shots)->_getShotDuration(), 24);
}
