/*
 * Stores level records in AMF and builds a campaign in code. campaigns() makes it on the first
 * call: the tutorial, then one level for each row of a table, with an easy and a normal
 * difficulty. Each of these levels requires a victory in the one before it, so they form a chain
 * that starts at the tutorial. findLevel() looks up a level and a difficulty in that list and
 * relies on easy standing first.
 */
#include "campaign/levels.h"

#include "base/errors.h"
#include "base/files.h"
#include "campaign/maps.h"

namespace qor {

void LevelDescription::serialize(Fields& fields) {
    fields.version(0);
    fields(description, goal, name, pictureId);
}

void HumanPlayerSettings::serialize(Fields& fields) {
    const int version = fields.version(1);
    fields(configPlayersName, lives, initialMoney, portalsInGui, towersInGui, unitsInGui);
    if (version > 0) fields(bannedFactories);
}

void LevelDificultyVO::serialize(Fields& fields) {
    fields.version(0);
    fields(id, missionId);
    fields.required(description);
    fields.required(humanSettings);
    fields.required(predecessors);
}

void PlacementDefinition::serialize(Fields& fields) {
    fields.version(0);
    fields(aiColor, aiPosition, humanColor, humanPosition);
}

void AiPlayerDefinition::serialize(Fields& fields) {
    fields.version(0);
    fields(avatarId, name);
}

// The order is the stored format and must match read(): the count of difficulties comes before
// showTutorial, though the difficulties themselves follow it. A new field needs a higher version
// number.
void LevelVO::write(amf::Output& out) const {
    out.writeInt(1);
    out.writeText(id);
    out.writeText(campaignId);
    out.writeInt(mapVoId);
    out.writeObject(placement);
    out.writeObject(aiPlayer);
    out.writeInt(static_cast<int>(difficulties.size()));
    out.writeBool(showTutorial);
    for (const auto& difficulty : difficulties) out.writeObject(difficulty);
}

void LevelVO::read(amf::Input& in) {
    const int version = in.readInt();
    id = in.readText();
    campaignId = in.readText();
    mapVoId = in.readInt();
    placement = in.readObject<PlacementDefinition>();
    aiPlayer = in.readObject<AiPlayerDefinition>();
    const int count = in.readCount();
    // Version 0 has no flag. The version must be tested first, so that && skips the read;
    // otherwise data of the first difficulty would be consumed.
    showTutorial = version > 0 && in.readBool();
    difficulties.clear();
    for (int i = 0; i < count; ++i) difficulties.push_back(in.readObject<LevelDificultyVO>());
}

void registerLevelAliases() {
    // The names identify the types in stored AMF data, so they must stay as they are even if the
    // C++ classes move.
    const std::string package = "com.zarvin.qor.app.common.model.";
    amf::Aliases& all = amf::aliases();
    all.addAll<LevelVO, LevelDificultyVO, LevelDescription, PlacementDefinition, HumanPlayerSettings,
               AiPlayerDefinition, PrescendingObject, Predecessor, PredecessingConjunction,
               PredecessingDisjunction, PredecessorEmpty, SingleplayerProgress, CampaignResult, LevelResult,
               PlayedLevelInfo>(package + "singleplayer.");
    all.addAll<MapVO, RandomMap>(package + "vo.");
}

namespace {

constexpr const char* CAMPAIGN = "camp1";
constexpr const char* TUTORIAL = "Tutorial";

std::shared_ptr<IPredecessor> requireVictory(const std::string& level, const std::string& difficulty) {
    return std::make_shared<Predecessor>(std::make_shared<PrescendingObject>(level, difficulty));
}

HumanPlayerSettings readHumanSettings() {
    const std::vector<uint8_t> file = readFile(dataFolder() + "/config/Practice.dat");
    amf::Input in(file);
    HumanPlayerSettings settings;
    settings.read(in);
    return settings;
}

std::shared_ptr<LevelDificultyVO> difficulty(std::string id, std::string name, std::string mission,
                                             std::string picture, std::string text) {
    const auto made = std::make_shared<LevelDificultyVO>();
    made->id = std::move(id);
    made->missionId = std::move(mission);
    made->description = std::make_shared<LevelDescription>();
    made->description->name = std::move(name);
    made->description->goal = "Objective";
    made->description->description = std::move(text);
    made->description->pictureId = std::move(picture);
    // The file is read once, on the first call. Each difficulty then gets a copy of its own, so
    // that tutorial() and practiceLevel() can change settings without touching the others.
    static const HumanPlayerSettings DEFAULTS = readHumanSettings();
    made->humanSettings = std::make_shared<HumanPlayerSettings>(DEFAULTS);
    return made;
}

std::shared_ptr<LevelVO> level(std::string id, int map, int humanPosition) {
    const auto made = std::make_shared<LevelVO>();
    made->id = std::move(id);
    made->campaignId = CAMPAIGN;
    made->mapVoId = map;
    // The two sides take positions 0 and 1, so humanPosition must be one of them: 1 gives the
    // other side 1 - 1 = 0.
    made->placement = std::make_shared<PlacementDefinition>(humanPosition, 1 - humanPosition, "3", "1");
    made->aiPlayer = std::make_shared<AiPlayerDefinition>();
    made->aiPlayer->name = "Player2";
    return made;
}

std::shared_ptr<LevelVO> tutorial() {
    const auto made = level(TUTORIAL, 4, 0);
    made->showTutorial = true;
    // Adds the same easy mission twice, because findLevel() takes entry 1 for 'normal' and 'hard'
    // and would otherwise read past the end.
    for (int i = 0; i < 2; ++i) {
        const auto lesson =
            difficulty("easy", "Tutorial mission", "testLevel_easy", "Icon_SinglePlayer_level_00",
                       "Learn the game in eight easy steps. Finish the tutorial to unlock the next level.");
        lesson->humanSettings->configPlayersName = "tutorial";
        lesson->predecessors = std::make_shared<PredecessorEmpty>();
        made->difficulties.push_back(lesson);
    }
    return made;
}

struct PracticeLevel {
    int map;
    int humanPosition;
    bool canAttack;  // whether the player can build portals and units, not only towers
    const char* objective;
    const char* tip;
};

std::shared_ptr<LevelVO> practiceLevel(int number, const PracticeLevel& row) {
    const std::string digit = std::to_string(number);
    // Number 2 gives camp1lev2. The parentheses make a string first, because two C strings can't
    // be added. The names below put a 0 before the digit, which suits numbers up to 9.
    const auto made = level(CAMPAIGN + ("lev" + digit), row.map, row.humanPosition);
    // Easy must come first, because findLevel() takes entry 0 for easy and entry 1 for the rest.
    // The harder one is called hard in its name but has the id normal.
    for (const bool easy : {true, false}) {
        const auto one =
            difficulty(easy ? "easy" : "normal", "Level 0" + digit + (easy ? " easy" : " hard"),
                       "Level_0" + digit + (easy ? "_easy" : "_normal"), "Icon_SinglePlayer_level_0" + digit,
                       std::string("OBJECTIVE:\n") + row.objective + "\n\nTIP:\n" + row.tip);
        one->humanSettings->unitsInGui = one->humanSettings->portalsInGui = row.canAttack;
        // Level 1 opens after the tutorial. A later one accepts a victory in the previous level at
        // either difficulty: level 3 needs camp1lev2 on easy or on normal.
        if (number == 1) {
            one->predecessors = requireVictory(TUTORIAL, "easy");
        } else {
            const std::string previous = CAMPAIGN + ("lev" + std::to_string(number - 1));
            one->predecessors = std::make_shared<PredecessingDisjunction>(
                std::vector{requireVictory(previous, "easy"), requireVictory(previous, "normal")});
        }
        made->difficulties.push_back(one);
    }
    return made;
}

}  // namespace

const std::vector<CampaignVO>& campaigns() {
    static const PracticeLevel LEVELS[] = {
        {5, 1, false, "Survive 20 waves of ground units.",
         "Towers on the special places on rocks fire farther."},
        {3, 0, false, "Survive 39 waves of ground units.",
         "Once your first towers stand, build mines on as many harvest plants as you can: they bring a high "
         "income."},
        {6, 0, false, "Survive 21 waves.",
         "Build anti-air towers against air units when the scouts give the signal."},
        {7, 0, false, "Destroy all 25 enemy waves without being killed.",
         "Upgrade your towers in the upgrade centre against hordes in the air and on the ground."},
        {4, 0, true, "Destroy the enemy base before the 20th wave.",
         "Send units from several portals at the same time."},
    };
    static const std::vector<CampaignVO> all = [] {
        CampaignVO practice{CAMPAIGN, {tutorial()}, "Campaign description", "Practice missions:"};
        int number = 0;
        // The row's place gives the number, so a row inserted in the middle would change the ids,
        // pictures and predecessors of the levels after it.
        for (const PracticeLevel& row : LEVELS) practice.levels.push_back(practiceLevel(++number, row));
        return std::vector{practice};
    }();
    return all;
}

ChosenLevel findLevel(const std::string& levelId, const std::string& difficulty) {
    const bool easy = difficulty == "easy";
    if (!easy && difficulty != "hard" && difficulty != "normal")
        throw ArgumentError("unknown difficulty '" + difficulty + "': use 'easy' or 'hard'");
    // Collects the ids passed on the way, so that the error can list them when no level matches.
    std::string known;
    for (const CampaignVO& campaign : campaigns())
        for (const auto& level : campaign.levels) {
            if (level->id == levelId) return {*level, *level->difficulties[easy ? 0 : 1]};
            known += " " + level->id;
        }
    throw ArgumentError("unknown level '" + levelId + "'. The levels are:" + known);
}

}  // namespace qor
