#pragma once

#include <string_view>

#include "base/number.h"

namespace qor {

// The battle's speed, and constants of the simulation. Set the speed before missions and configurations are
// loaded, because loading converts their durations into ticks.
struct GameConfig {
    // Reference ticks per second. Durations in configurations are in reference ticks.
    static constexpr int REFERENCE_GAME_SPEED = 30;

    static inline double GAME_SPEED = 1;          // length of a tick in reference ticks (1/30 s)
    static inline double GAME_SPEED_DIVIDER = 1;  // number of ticks in a reference tick (1/30 s)
    static int battleTicks(int referenceTicks) { return toInt32(referenceTicks * GAME_SPEED_DIVIDER); }
    static void _setFrameRate(int framesPerSecond) {
        GAME_SPEED = static_cast<double>(REFERENCE_GAME_SPEED) / framesPerSecond;
        GAME_SPEED_DIVIDER = static_cast<double>(framesPerSecond) / REFERENCE_GAME_SPEED;
    }

    static void reset() { _setFrameRate(REFERENCE_GAME_SPEED); }

    static constexpr int AMOUNT_OF_ACTIONSTACKS_IN_WORLD = 200;
    static constexpr int PLACE_PENDING_ACTIONS_FREQUENCY = 50;
    static constexpr int RESOURCE_ADD_FREQUENCY = 24;
    static constexpr int AUTO_UPGRADE_FREQUENCY = 6;
    static constexpr int CHECK_PRODUCTION_LIMITED_RATE = 5;
    static constexpr int REFRESH_MINIMAP_RATE = 8;

    static constexpr int ECONOMIC_ACCURACY = 2400;  // incomes are calculated in 1/2400 units of money

    // The fire mode of auras that are active in all fire modes of their tower.
    static constexpr int USE_AURA_ALL_THE_TIME = -1;
    static constexpr int TICKS_TO_WAIT_FOR_FREE_ROTATION_MIN = 200;
    static constexpr int TICKS_TO_WAIT_FOR_FREE_ROTATION_MAX = 400;
    static constexpr int MIN_FREE_ROTATION = 30;
    static constexpr int MAX_FREE_ROTATION = 90;

    static constexpr std::string_view NO_BASE_ON_POSITION = "NObaseONposition";
};

struct MapConfig {
    static constexpr int TILE_WIDTH = 35;
    static constexpr int TILE_HEIGHT = 35;
    static constexpr int TILE_REACHED_RADIUS = 10;
};

}  // namespace qor
