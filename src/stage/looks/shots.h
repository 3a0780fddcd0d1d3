#pragma once

#include <string_view>

#include "base/point.h"

namespace qor {

// The appearance of a beam.
struct FreeShotSettings {
    std::string_view id;
    // Ids of the animations at the muzzle, between muzzle and target, and at the target. `main` may be empty.
    std::string_view start, main, end;
    int spread = 0;  // maximum random shift of the beam's end, in pixels in x and in y
};

// The appearance of a projectile.
struct FlyShotSettings {
    std::string_view id;
    std::string_view launch, fly, explosion;  // ids of the animations
    bool pointsAtTarget = false;              // rotates `launch` and `fly` towards the target
    bool fliesInCurve = false;
    // Maximum random shift of the flight's start and end, in pixels in x and in y.
    int startSpread = 0, goalSpread = 0;
    // Whether the launch animation plays at the muzzle, or else at the randomly shifted start of the flight.
    bool launchesAtMuzzle = true;
};

// These functions return null if the id is unknown.
const FreeShotSettings* _getFreeShotSettings(std::string_view id);
const FlyShotSettings* _getFlycShotSettings(std::string_view id);

}  // namespace qor
