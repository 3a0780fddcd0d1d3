#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "world/entities/route.h"

namespace qor {

class IAction;
class Owner;
class TowerLogic;

// A place that a lane leads over: a cell, or an entity that the mission has named.
struct LanePoint {
    GridPoint cell;
    std::optional<IntPoint> pixel;  // else the cell's centre
    bool visible = false;
    bool finishPlace = false;
    std::string entityName;
};

struct Lane {
    // New ones at every call. A named entity that isn't there is left out.
    Waypoints _generateWaypoints(const Owner& owner) const;

    std::string name;
    std::vector<LanePoint> points;
};

struct WaveItem {
    std::string factoryName;
    int offset;  // ticks of this battle after the wave's start
    int lane;    // an index
};

struct Wave;

// For whom a mission does something, and when.
struct Occasion {
    Owner& owner;
    int tick;
    Wave* wave;  // none outside waves
};

// What a mission does besides sending units. The action is made when its wave starts or, outside waves, at
// its tick. It may answer none: the reason is logged.
struct MissionAction {
    int tick;  // of this battle; in a wave: after its start
    std::function<std::shared_ptr<IAction>(const Occasion&)> make;
};

struct Wave {
    std::string name;
    int start = 0;
    std::vector<Lane> lanes;
    std::vector<WaveItem> items;
    std::vector<MissionAction> actions;
    size_t sent = 0;  // so many of the items, in the order of their offsets
};

// All that one side does by itself in a battle.
struct Script {
    std::vector<Wave> waves;
    std::vector<MissionAction> actions;
    std::shared_ptr<TowerLogic> towers = {};  // may be missing
};

struct Mission {
    Script computer;
    std::optional<Script> human;  // what happens on the player's own side
};

// A new one at every call, in ticks of the present speed; none for an unknown id.
std::optional<Mission> createMission(const std::string& id);

}  // namespace qor
