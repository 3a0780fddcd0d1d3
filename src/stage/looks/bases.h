#pragma once

#include <array>
#include <string_view>
#include <vector>

#include "base/point.h"
#include "display/color.h"
#include "stage/layers.h"

namespace qor {

// The appearance of a base. State 0 is undamaged, state 4 destroyed. Points are relative to `origin`.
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
    std::string_view building;  // name of its picture
    IntPoint size;
    StageLayer layer;
    Point registrationPoint;                                // the picture's origin, as a fraction of its size
    IntPoint origin;                                        // pixels from the base's position on the map
    std::array<std::vector<Explosion>, STATES> explosions;  // shown when the base changes to that state
    std::vector<IntPoint> smoke;
    std::array<int, STATES> smokeCounts;  // how many of the `smoke` points are used in each state
    // Small bases have no lamps, and then neither light nor radar.
    std::vector<Lamp> lamps = {};
    IntPoint light = {}, radar = {};
    static constexpr int LIGHT_OFF_STATE = 4, RADAR_OFF_STATE = 3;
};

const BaseGraphics* _getBaseGraphics(std::string_view id);  // null if the id is unknown

}  // namespace qor
