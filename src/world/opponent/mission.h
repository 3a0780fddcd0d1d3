#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "base/amf/fields.h"
#include "world/core/action_keepers.h"
#include "world/entities/route.h"

// Missions contain what happens automatically in a battle, such as waves of enemy units. Times are in ticks
// of the simulation. Reading a mission file converts them from reference ticks (1/30 s), except for
// `WaveItem::offset`.
namespace qor {

class ActionPlanner;
class IAction;
class Owner;
class TowerLogic;

// A waypoint: a cell, or an entity that the mission has named.
struct LanePoint {
    void serialize(Fields& fields);

    GridPoint cell;
    std::optional<IntPoint> pixel = {};  // empty: the centre of the cell
    bool visible = false;
    bool finishPlace = false;
    std::string entityName = {};
};

struct Lane {
    void serialize(Fields& fields);
    // Leaves out waypoints at named entities that don't exist.
    Waypoints _generateWaypoints(const Owner& owner) const;

    std::string name;
    std::vector<LanePoint> points;
};

struct Script;

struct ActionContext {
    Owner& owner;
    int tick;
    Script* script;            // contains the action, which may change the script's waves
    Entity* entity = nullptr;  // the entity that triggers the action, or null
};

constexpr int MAX_TICK = 100'000'000;  // more than a month of battle time

// Creates actions of the type `name`. Mission files store the name and the arguments. Made by bindAction().
struct ActionTemplate {
    // Returns null and logs the reason if the action can't be created.
    std::shared_ptr<IAction> operator()(const ActionContext& context) const { return make(context); }

    std::string name;
    std::vector<amf::Value> arguments;
    std::function<std::shared_ptr<IAction>(const ActionContext&)> make;
};

// An action that runs at its tick, or when something happens to an entity.
struct MissionAction {
    void serialize(Fields& fields);

    // Counts from the start of the battle, or of the wave if the action belongs to one and `isRelative` is
    // true.
    int tick = 0;
    ActionTemplate make;
    bool isRelative = true;
    // Ticks from `tick` until the action takes effect. Ignored if `tick` is relative to the start of a wave.
    int startDelay = 0;
};

// Actions that are triggered by events of an entity, such as its destruction.
struct Reactions {
    void serialize(Fields& fields);
    void addTo(EntityActionKeepers& keepers, Script* script) const;

    std::vector<MissionAction> at[EntityActionKeepers::FINISH_ACTIONS + 1];
};

struct WaveItem {
    void serialize(Fields& fields);

    std::string factoryName;
    int offset = 0;            // ticks after the start of the wave
    int lane = 0;              // index in Wave::lanes
    Reactions reactions = {};  // not stored in files
};

struct Wave {
    void serialize(Fields& fields);

    std::string name;
    int start = 0;
    std::vector<Lane> lanes;
    std::vector<WaveItem> items;
    std::vector<MissionAction> actions;
    size_t sent = 0;  // units sent so far
};

// Everything that one side does automatically in a battle.
struct Script {
    void serialize(Fields& fields);

    std::vector<Wave> waves;
    std::vector<MissionAction> actions;
    std::shared_ptr<TowerLogic> towers = {};  // may be null; not stored in files
};

struct Mission {
    Mission() = default;
    Mission(Script computer, std::optional<Script> human = {});  // `human` runs for the human player's side
    void serialize(Fields& fields);

    std::vector<std::shared_ptr<ActionPlanner>> sides;
};

// Returns an empty mission if the id is unknown.
Mission createMission(const std::string& id);

// Throws DataError if the mission isn't valid.
Mission readMission(std::span<const uint8_t> file);
amf::Bytes writeMission(const Mission& mission);

}  // namespace qor
