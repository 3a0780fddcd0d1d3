#pragma once

#include "campaign/unlock_rules.h"

namespace qor {

// The levels of the campaigns. All of this could be stored or sent; so far only the ids of levels are.

struct LevelDescription : OrderedRecord {
    void own(Fields& fields) override;

    std::string name;
    std::string goal;
    std::string description;
    std::string pictureId;
};

// What the human player begins with, and what his screen offers.
struct HumanPlayerSettings : OrderedRecord {
    void own(Fields& fields) override;

    int lives = 0;
    int initialMoney = 0;
    bool unitsInGui = true, towersInGui = true, portalsInGui = true;
    std::string configPlayersName = "@empty@";  // his configuration: the ordinary one
    std::vector<std::string> bannedFactories;
};

struct LevelDificultyVO : OrderedRecord {
    void own(Fields& fields) override;

    std::string id;
    std::string missionId;
    std::shared_ptr<LevelDescription> description;
    std::shared_ptr<HumanPlayerSettings> humanSettings;
    std::shared_ptr<IPredecessor> predecessors;
};

// Positions are indexes into the map's.
struct PlacementDefinition : OrderedRecord {
    PlacementDefinition(int human = 0, int computer = 1, std::string ofHuman = {},
                        std::string ofComputer = {})
        : humanPosition(human),
          aiPosition(computer),
          humanColor(std::move(ofHuman)),
          aiColor(std::move(ofComputer)) {}
    void own(Fields& fields) override;

    int humanPosition, aiPosition;
    std::string humanColor, aiColor;
};

struct AiPlayerDefinition : OrderedRecord {
    void own(Fields& fields) override;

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
// "easy" or "hard", as the menu says, or "normal", as results and logs call the hard one. Throws
// ArgumentError for others, with those that there are.
ChosenLevel findLevel(const std::string& levelId, const std::string& difficulty);

}  // namespace qor
