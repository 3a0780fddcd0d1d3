#pragma once

#include "campaign/unlock_rules.h"

namespace qor {

// The records of this file describe practice levels. They can be serialized, but only the ids of levels are
// stored and sent.

struct LevelDescription : OrderedRecord {
    void serialize(Fields& fields) override;

    std::string name;
    std::string goal;
    std::string description;
    std::string pictureId;
};

// The player's lives and money at the start of a level, and what the player can build.
struct HumanPlayerSettings : OrderedRecord {
    void serialize(Fields& fields) override;

    int lives = 0;
    int initialMoney = 0;
    bool unitsInGui = true, towersInGui = true, portalsInGui = true;
    std::string configPlayersName = "@empty@";  // selects the player's configuration; default: "@empty@"
    std::vector<std::string> bannedFactories;
};

struct LevelDificultyVO : OrderedRecord {
    void serialize(Fields& fields) override;

    std::string id;
    std::string missionId;
    std::shared_ptr<LevelDescription> description;
    std::shared_ptr<HumanPlayerSettings> humanSettings;
    std::shared_ptr<IPredecessor> predecessors;
};

// The positions and colours of the player and the computer.
struct PlacementDefinition : OrderedRecord {
    PlacementDefinition(int humanAt = 0, int aiAt = 1, std::string colorOfHuman = {},
                        std::string colorOfAi = {})
        : humanPosition(humanAt),
          aiPosition(aiAt),
          humanColor(std::move(colorOfHuman)),
          aiColor(std::move(colorOfAi)) {}
    void serialize(Fields& fields) override;

    int humanPosition, aiPosition;  // indexes of MapVO::_positions
    std::string humanColor, aiColor;
};

struct AiPlayerDefinition : OrderedRecord {
    void serialize(Fields& fields) override;

    std::string name;
    std::string avatarId;
};

struct LevelVO : amf::Record {
    void write(amf::Output& out) const override;
    void read(amf::Input& in) override;

    std::string id;
    std::string campaignId;
    int mapVoId = -1;
    std::shared_ptr<PlacementDefinition> placement;
    std::shared_ptr<AiPlayerDefinition> aiPlayer;
    std::vector<std::shared_ptr<LevelDificultyVO>> difficulties;
    bool showTutorial = false;
};

struct CampaignVO {
    std::string id;
    std::vector<std::shared_ptr<LevelVO>> levels;
    std::string description;
    std::string name;
};

void registerLevelAliases();

const std::vector<CampaignVO>& campaigns();

struct ChosenLevel {
    const LevelVO& level;
    const LevelDificultyVO& difficulty;
};
// `difficulty` is "easy", "hard", or "normal", which is the stored name of "hard". Throws ArgumentError if
// the level or the difficulty doesn't exist.
ChosenLevel findLevel(const std::string& levelId, const std::string& difficulty);

}  // namespace qor
