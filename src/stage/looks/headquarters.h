#pragma once

#include <array>
#include <string_view>
#include <vector>

#include "base/point.h"
#include "display/color.h"
#include "stage/layers.h"

namespace qor {

// A headquarters in its five states, from whole to lost. All points but the anchor are pixels from `origin`.
struct HeadquartersLook {
    static constexpr int STATES = 5;

    struct Lamp {
        std::string_view picture;
        int startFrame;
        IntPoint at;
    };
    struct Burst {
        std::string_view animation;
        IntPoint at;
    };

    std::string_view id;
    std::string_view building;
    IntPoint size;
    StageLayer layer;
    Point registrationPoint;                        // lies on the base's place on the map
    IntPoint origin;                                // from that place
    std::array<std::vector<Burst>, STATES> bursts;  // when a state is reached
    std::vector<IntPoint> smoke;
    std::array<int, STATES> smokes;  // how many of these places burn
    // Only the big ones have these. They go out with a state.
    std::vector<Lamp> lamps = {};
    IntPoint light = {}, radar = {};
    static constexpr int LIGHT_OUT = 4, RADAR_OUT = 3;
};

const HeadquartersLook* _getBaseGraphics(std::string_view id);  // null for an unknown one

}  // namespace qor
