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

// By which one side earns and spends.
struct EconomicConfig : OrderedRecord {
    void own(Fields& fields) override;

    bool finishRewardContainsPrize = false;
    double defaultIncome = 0.5;
    double sellCoeficient = 0.75;
    int finishReward = 0;
    int finishRewardXP = 0;
    int initialLifes = 30;
    int econBonusCoef = 10;
};

// What else holds for one side. It follows the configuration in the game's own files, behind a mark.
struct SideRules : OrderedRecord {
    void own(Fields& fields) override;

    int gold = 1000;  // to begin with
    int towerSlots = 100, unitSlots = 130;
    double saleDuration = 0.5;  // times what building the tower took
};

// All that one player can own and become. Each player of each battle reads its own: upgrades change it.
class EmptyBattleConfig : public OrderedRecord {
public:
    EmptyBattleConfig();
    ~EmptyBattleConfig() override;

    void own(Fields& fields) override;

    std::vector<std::shared_ptr<TowerFactorySettings>> settings;
    std::shared_ptr<RpgLogic> rpg;
    std::shared_ptr<EconomicConfig> economy = std::make_shared<EconomicConfig>();
    SideRules rules;
};

void registerBattleAliases();

// A configuration file, read for a battle at the present speed. Throws DataError with the reason when it
// would not make a sound battle.
std::shared_ptr<EmptyBattleConfig> readBattleConfig(std::span<const uint8_t> file);
amf::Bytes writeBattleConfig(const EmptyBattleConfig& config);

}  // namespace qor
