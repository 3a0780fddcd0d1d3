#pragma once

#include <array>
#include <string_view>
#include <vector>

#include "base/point.h"
#include "display/color.h"
#include "stage/layers.h"

namespace qor {

// The appearance of a base in its states 0 (undamaged) to 4 (destroyed).
struct BaseGraphics {
    static constexpr int STATES = 5;

    struct Lamp {
        std::string_view picture;
        int startFrame;
        IntPoint at;
    };
    struct Explosion {
        std::string_view animation;
        IntPoint at;
    };

    std::string_view id;
    std::string_view building;
    IntPoint size;
    StageLayer layer;
    // Which point of the picture lies at the base's position; {0.5, 0.5} is the centre.
    Point registrationPoint;
    // Explosions, smoke, lights and radar are placed relative to the base's position plus `origin`.
    IntPoint origin;
    std::array<std::vector<Explosion>, STATES> explosions;  // for each state: shown when this state begins
    std::vector<IntPoint> smoke;
    std::array<int, STATES> smokeCounts;  // for each state: how many points of `smoke` emit smoke
    // Small bases have no lamps, light or radar.
    std::vector<Lamp> lamps = {};
    IntPoint light = {}, radar = {};
    static constexpr int LIGHT_OFF_STATE = 4, RADAR_OFF_STATE = 3;
};

const BaseGraphics* _getBaseGraphics(std::string_view id);  // null if the id is unknown

}  // namespace qor
