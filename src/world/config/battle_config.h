#pragma once

#include <memory>
#include <span>
#include <string>
#include <vector>

#include "world/config/settings.h"

namespace qor {

class RpgLogic;

inline const std::string BATTLE_ALIAS = "Orvantia.Server.Model.BattleConfigurationModel.";
inline const std::string RPG_ALIAS = "Orvantia.Server.Model.RpgConfigurationModel.";

struct EconomicConfig : OrderedRecord {
    void serialize(Fields& fields) override;

    bool finishRewardContainsPrize = false;
    double defaultIncome = 0.5;
    double sellCoeficient = 0.75;
    int finishReward = 0;
    int finishRewardXP = 0;
    int initialLifes = 30;
    int econBonusCoef = 10;
};

// Configuration files contain these rules after the `EmptyBattleConfig`.
struct SideRules : OrderedRecord {
    void serialize(Fields& fields) override;

    int gold = 1000;  // at the start of the battle
    int towerSlots = 100, unitSlots = 130;
    double saleDuration = 0.5;  // duration of a tower's sale, relative to its build time
};

// The units, towers, upgrades and economic rules of one player. Upgrades change this object.
class EmptyBattleConfig : public OrderedRecord {
public:
    EmptyBattleConfig();
    ~EmptyBattleConfig() override;

    void serialize(Fields& fields) override;

    std::vector<std::shared_ptr<TowerFactorySettings>> settings;
    std::shared_ptr<RpgLogic> rpg;
    std::shared_ptr<EconomicConfig> economy = std::make_shared<EconomicConfig>();
    SideRules rules;
};

void registerBattleAliases();

// Converts durations to ticks of the current game speed. Throws DataError if a value is invalid.
std::shared_ptr<EmptyBattleConfig> readBattleConfig(std::span<const uint8_t> file);
amf::Bytes writeBattleConfig(const EmptyBattleConfig& config);

}  // namespace qor
