#pragma once

#include "campaign/unlock_rules.h"

namespace qor {

// These records describe the practice levels. Saved results and messages contain only the ids of levels.

struct LevelDescription : OrderedRecord {
    void serialize(Fields& fields) override;

    std::string name;
    std::string goal;
    std::string description;
    std::string pictureId;
};

// What the player has and can build at the start of a practice level.
struct HumanPlayerSettings : OrderedRecord {
    void serialize(Fields& fields) override;

    int lives = 0;
    int initialMoney = 0;
    bool unitsInGui = true, towersInGui = true, portalsInGui = true;
    // "tutorial" selects the tutorial's own prices and strengths of towers and units, any other text the
    // normal ones.
    std::string configPlayersName = "@empty@";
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

struct PlacementDefinition : OrderedRecord {
    PlacementDefinition(int humanAt = 0, int aiAt = 1, std::string colorOfHuman = {},
                        std::string colorOfAi = {})
        : humanPosition(humanAt),
          aiPosition(aiAt),
          humanColor(std::move(colorOfHuman)),
          aiColor(std::move(colorOfAi)) {}
    void serialize(Fields& fields) override;

    int humanPosition, aiPosition;  // indexes into MapVO::_positions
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
// `difficulty` is "easy" or "hard"; "normal" means "hard" too. Throws ArgumentError if the level or the
// difficulty doesn't exist.
ChosenLevel findLevel(const std::string& levelId, const std::string& difficulty);

}  // namespace qor
