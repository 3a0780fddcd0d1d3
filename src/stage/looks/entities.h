#pragma once

#include <string_view>

#include "base/point.h"
#include "stage/layers.h"
#include "stage/pictures/quality.h"

namespace qor {

// How one type of unit or tower looks. Its pictures are named after it: "_comp" is the body in its player's
// colour, "_shadow" the shadow, "_comp_top" the gun of those that have one of their own. Each knows which of
// its points stands on the ground.
struct GEntitySettings {
    // Where shots leave it. With a radius it is a gun that turns, and the muzzle goes around this pivot.
    struct Gun {
        IntPoint pivot;
        int radius = 0;
        double flatness = 1;  // of the muzzle's way, since the battlefield is seen at a tilt
        int shiftAngle = 0;   // of the muzzle, seen from the barrel
    };

    std::string_view id;
    Gun gun = {};
    bool hasTop = false;
    bool animated = false;         // its frames go in circles and are no directions
    bool shadowTakesTint = false;  // when it is frozen, or flashes
    double barWidth = 1;           // so that the health bars of a close file stay apart
    QualityType shadowKind = QualityType::SHADOWS_LAND_TOWER;
    StageLayer layer = UNIT_EARTH;
};

const GEntitySettings* _getGEntitySettings(std::string_view id);  // null for an unknown one

}  // namespace qor
