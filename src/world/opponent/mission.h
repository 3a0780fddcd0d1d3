#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "base/amf/fields.h"
#include "world/core/action_keepers.h"
#include "world/entities/route.h"

// What the missions in missions/ are made of, and their files. Ticks are those of the battle; those of a file
// are ticks of the reference speed.
namespace qor {

class ActionPlanner;
class IAction;
class Owner;
class TowerLogic;

// A place that a lane leads over: a cell, or an entity that the mission has named.
struct LanePoint {
    void own(Fields& fields);

    GridPoint cell;
    std::optional<IntPoint> pixel = {};  // else the cell's centre
    bool visible = false;
    bool finishPlace = false;
    std::string entityName = {};
};

struct Lane {
    void own(Fields& fields);
    // New ones at every call. A named entity that isn't there is left out.
    Waypoints _generateWaypoints(const Owner& owner) const;

    std::string name;
    std::vector<LanePoint> points;
};

struct Script;

// For whom a mission does something, when, and why.
struct Occasion {
    Owner& owner;
    int tick;
    Script* script;            // whose waves may change
    Entity* entity = nullptr;  // to which something has happened
};

constexpr int LAST_TICK = 100'000'000;  // of a battle of weeks

// How a world action is made: its name and all that it is made from, as files tell them. See does().
struct MakeAction {
    // May answer none: the reason is logged.
    std::shared_ptr<IAction> operator()(const Occasion& occasion) const { return make(occasion); }

    std::string name;
    std::vector<amf::Value> arguments;
    std::function<std::shared_ptr<IAction>(const Occasion&)> make;
};

// What a mission does besides sending units. The action is made when its wave starts or, outside waves, at
// its tick, or when something happens to an entity.
struct MissionAction {
    void own(Fields& fields);

    int tick = 0;  // of this battle; in a wave: after its start
    MakeAction make;
    bool isRelative = true;  // to its wave; those of files may name a tick of the battle there
    int startDelay = 0;      // until an action that isn't relative takes effect
};

// What happens in the four moments of an entity's life.
struct Reactions {
    void own(Fields& fields);
    void addTo(EntityActionKeepers& keepers, Script* script) const;

    std::vector<MissionAction> at[EntityActionKeepers::FINISH_ACTIONS + 1];
};

struct WaveItem {
    void own(Fields& fields);

    std::string factoryName;
    int offset = 0;            // ticks of this battle after the wave's start
    int lane = 0;              // an index
    Reactions reactions = {};  // don't travel
};

struct Wave {
    void own(Fields& fields);

    std::string name;
    int start = 0;
    std::vector<Lane> lanes;
    std::vector<WaveItem> items;
    std::vector<MissionAction> actions;
    size_t sent = 0;  // so many of the items, in the order of their offsets
};

// All that one side does by itself in a battle.
struct Script {
    void own(Fields& fields);

    std::vector<Wave> waves;
    std::vector<MissionAction> actions;
    std::shared_ptr<TowerLogic> towers = {};  // may be missing; doesn't travel
};

struct Mission {
    Mission() = default;
    Mission(Script computer, std::optional<Script> human = {});  // on the player's own side
    void own(Fields& fields);

    std::vector<std::shared_ptr<ActionPlanner>> sides;
};

// A new one at every call, in ticks of the present speed. Nothing happens in that of an unknown id.
Mission createMission(const std::string& id);

// A mission's file. Throws DataError with the reason when it would not make a sound battle.
Mission readMission(std::span<const uint8_t> file);
amf::Bytes writeMission(const Mission& mission);

}  // namespace qor
