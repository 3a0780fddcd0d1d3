#pragma once

#include <string_view>

#include "base/point.h"
#include "stage/layers.h"
#include "stage/pictures/quality.h"

namespace qor {

// The appearance of a type of unit or tower. Its pictures are ID_comp (the body), ID_shadow and, if the gun
// turns separately, ID_comp_top.
struct GEntitySettings {
    // The muzzle moves on an ellipse around the pivot while the gun turns. Radius 0: the gun doesn't turn.
    struct Gun {
        IntPoint pivot;       // pixels from the entity's position
        int radius = 0;       // pixels
        double flatness = 1;  // height of the muzzle's ellipse, divided by its width
        int shiftAngle = 0;   // degrees clockwise from the gun's direction to the muzzle, seen from the pivot
    };

    std::string_view id;
    Gun gun = {};
    bool hasTop = false;           // whether the gun has its own picture
    bool animated = false;         // true: plays its frames in a loop; false: has a frame for each direction
    bool shadowTakesTint = false;  // the shadow gets the body's tint
    double barWidth = 1;           // width of the health bar, as a fraction of the usual width
    QualityType shadowKind = QualityType::SHADOWS_LAND_TOWER;
    StageLayer layer = UNIT_EARTH;
};

const GEntitySettings* _getGEntitySettings(std::string_view id);  // null if the id is unknown

}  // namespace qor
