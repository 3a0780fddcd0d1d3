/*
 * Converts missions to AMF bytes and back. The serialize() methods serve both directions and name
 * the fields in their stored order; nested lists pass through asObjects(), so one call on the
 * mission reaches its planners, scripts, waves and actions. Reading also converts ticks and
 * rebuilds each action. The class aliases must be registered first, which readMission() and
 * writeMission() both do.
 */
#include "world/opponent/mission.h"

#include "base/config.h"
#include "world/config/battle_config.h"
#include "world/opponent/action_planner.h"
#include "world/opponent/mission_actions.h"
#include "world/opponent/tower_logic.h"

namespace qor {
namespace {

constexpr int VERSION = 1, ACTION_VERSION = 2;
// Stored in all mission files, but not used.
constexpr const char* DESCRIPTION = "tohle je action initializer";

// The lane format of old mission files, which stores no waypoints.
struct RouteTemplateOld : RecordOf<Lane> {
    // Gives an empty lane when read; ActionPlanner::start() later adds the first portal and the
    // finish.
    void serialize(Fields&) override {}
};

// Mission files store ticks of 1/30 s. The tick -1 means "never".
void convertTick(int& tick, const Fields& fields) {
    if (fields.reading() && tick != -1) tick = GameConfig::battleTicks(tick);
}

template <class T>
void addAlias(const std::string& package, const char* name) {
    amf::aliases().add<T>(package + name, name);
}

void registerMissionAliases() {
    registerBattleAliases();  // because missions can contain messages and bonuses
    registerTowerLogicAliases();
    // These names identify the types in stored files, so their exact spelling must stay.
    const std::string missions = "singleplayer.", initializers = "world.actions.singleplayer.";
    addAlias<RecordOf<Mission>>(missions, "ActionInitializerKeeper");
    addAlias<ActionPlanner>(initializers, "ActionInitActionPlaner");
    addAlias<HumanPlanner>(initializers, "ActionInitActionHumanPlaner");
    // In files, this name stands for a Script and not for the class ActionPlanner.
    addAlias<RecordOf<Script>>(missions, "ActionPlanner");
    addAlias<RecordOf<Wave>>(missions, "Wave");
    addAlias<RecordOf<WaveItem>>(missions, "WaveItem");
    addAlias<RecordOf<MissionAction>>(missions, "ActionKeeper");
    addAlias<RecordOf<Reactions>>("world.entity.", "EntityActionKeepers");
    addAlias<RouteTemplateOld>(missions, "RouteTemplateOld");
    addAlias<RecordOf<Lane>>(missions, "RouteTemplate");
    addAlias<RecordOf<LanePoint>>(missions, "WaypointTemplate");
}

}  // namespace

// `pixel` isn't stored, so it is empty after reading.
void LanePoint::serialize(Fields& fields) { fields(cell, visible, finishPlace, entityName); }

void Lane::serialize(Fields& fields) {
    fields.version(VERSION);
    fields(name);
    asObjects(fields, points);
}

void MissionAction::serialize(Fields& fields) {
    fields.version(ACTION_VERSION);
    auto arguments = std::make_shared<amf::ObjectVector>(make.arguments);
    fields(make.name, tick, isRelative, startDelay);
    fields.required(arguments);
    convertTick(tick, fields);
    if (!fields.reading()) return;
    // The planner's validation checks ticks but not delays, so Bounded throws DataError here for a
    // delay below 0 or above MAX_TICK.
    startDelay = Bounded<0, MAX_TICK>(GameConfig::battleTicks(startDelay));
    // The function inside `make` can't be stored, so it is created again from the name and the
    // arguments.
    make = actionTemplateByName(make.name, arguments->items);
}

void Reactions::serialize(Fields& fields) {
    fields.version(VERSION);
    for (auto& actions : at) asObjects(fields, actions);
}

void WaveItem::serialize(Fields& fields) {
    fields.version(VERSION);
    fields(factoryName, offset, lane);
}

void Wave::serialize(Fields& fields) {
    fields.version(VERSION);
    fields(start, name);
    asObjects(fields, lanes, items, actions);
    // Covers the start alone: the actions have converted their own ticks while they were read.
    convertTick(start, fields);
}

void Script::serialize(Fields& fields) {
    fields.version(VERSION);
    asObjects(fields, waves, actions);
}

Mission::Mission(Script computer, std::optional<Script> human) {
    sides.push_back(std::make_shared<ActionPlanner>(std::move(computer)));
    if (human) sides.push_back(std::make_shared<HumanPlanner>(std::move(*human)));
}

void Mission::serialize(Fields& fields) {
    fields.version(VERSION);
    // A local variable is enough, as the text that was read is dropped.
    std::string description = DESCRIPTION;
    fields(description, sides);
}

Mission readMission(std::span<const uint8_t> file) {
    registerMissionAliases();
    // The scripts are checked during this call, as each ActionPlanner validates its own after
    // reading it.
    return amf::fromBytes<RecordOf<Mission>>(file)->value;
}

amf::Bytes writeMission(const Mission& mission) {
    registerMissionAliases();
    return amf::toBytes(RecordOf<Mission>(mission));
}

}  // namespace qor
