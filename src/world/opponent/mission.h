#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "base/amf/fields.h"
#include "world/core/action_keepers.h"
#include "world/entities/route.h"

// Missions contain what happens automatically in a battle, such as waves of enemy units. Ticks are ticks of
// the battle. In files, they are ticks of the reference speed.
namespace qor {

class ActionPlanner;
class IAction;
class Owner;
class TowerLogic;

// A waypoint: a cell of the map, or an entity to which the mission has given a name.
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
    // Creates new waypoints. Leaves out named entities that don't exist.
    Waypoints _generateWaypoints(const Owner& owner) const;

    std::string name;
    std::vector<LanePoint> points;
};

struct Script;

// The circumstances in which an action of a mission is created.
struct ActionContext {
    Owner& owner;
    int tick;
    Script* script;            // the action may change its waves
    Entity* entity = nullptr;  // the entity whose event triggers the action; null without an event
};

constexpr int MAX_TICK = 100'000'000;  // more than a month of battle time

// Creates a world action, again and again if needed. `name` and `arguments` are stored in mission files. Use
// bindAction() to make a template.
struct ActionTemplate {
    // Returns null and logs the reason if the action can't be created.
    std::shared_ptr<IAction> operator()(const ActionContext& context) const { return make(context); }

    std::string name;
    std::vector<amf::Value> arguments;
    std::function<std::shared_ptr<IAction>(const ActionContext&)> make;
};

// An action of a mission, such as a message or a new tower. It is created at its tick, at the start of its
// wave, or when something happens to an entity.
struct MissionAction {
    void serialize(Fields& fields);

    int tick = 0;  // in a wave: ticks after the start of the wave
    ActionTemplate make;
    bool isRelative = true;  // false: `tick` counts from the start of the battle, even in a wave
    int startDelay = 0;      // ticks until the action takes effect; ignored for relative actions of a wave
};

// Actions that are triggered by an entity's events: the start and end of its construction, its destruction,
// and its arrival at the finish.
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
    size_t sent = 0;  // number of items that have been sent already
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
    Mission(Script computer, std::optional<Script> human = {});  // `human`: for the player's side
    void serialize(Fields& fields);

    std::vector<std::shared_ptr<ActionPlanner>> sides;
};

// Creates the mission with this id, for the current game speed. If the id is unknown, the mission is empty.
Mission createMission(const std::string& id);

// Reads a mission file. Throws DataError if the mission isn't valid.
Mission readMission(std::span<const uint8_t> file);
amf::Bytes writeMission(const Mission& mission);

}  // namespace qor
