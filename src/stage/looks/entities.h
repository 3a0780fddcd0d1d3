#pragma once

#include <string_view>

#include "base/point.h"
#include "stage/layers.h"
#include "stage/pictures/quality.h"

namespace qor {

// The appearance of one type of unit or tower. The names of its pictures begin with `id`: "_comp" is the body
// in the player's colour, "_shadow" the shadow, "_comp_top" a gun that turns separately from the body.
struct GEntitySettings {
    // The muzzle moves on an ellipse around the pivot while the gun turns. Radius 0: the gun doesn't turn.
    struct Gun {
        IntPoint pivot;       // pixels from the entity's position
        int radius = 0;       // pixels
        double flatness = 1;  // height of the ellipse divided by its width
        int shiftAngle = 0;   // angle between the gun's direction and the muzzle, in degrees
    };

    std::string_view id;
    Gun gun = {};
    bool hasTop = false;           // has a "_comp_top" picture
    bool animated = false;         // plays its frames in a loop; else each frame shows one direction
    bool shadowTakesTint = false;  // the shadow takes the body's tint, for example when it is frozen
    double barWidth = 1;           // width of the health bar, as a fraction of the usual width
    QualityType shadowKind = QualityType::SHADOWS_LAND_TOWER;
    StageLayer layer = UNIT_EARTH;
};

const GEntitySettings* _getGEntitySettings(std::string_view id);  // null if the id is unknown

}  // namespace qor
