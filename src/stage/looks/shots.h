#pragma once

#include <string_view>

#include "base/point.h"

namespace qor {

// A beam: what is seen at the gun, between, and at the target. The parts are animations.
struct FreeShotSettings {
    std::string_view id;
    std::string_view start, main, end;  // main may be missing
    int spread = 0;                     // pixels by which both ends may be beside their points
};

// A projectile.
struct FlyShotSettings {
    std::string_view id;
    std::string_view launch, fly, boom;
    bool turns = false;      // launch and projectile point to the target
    bool swingsOut = false;  // flies a curve in place of a straight line
    int startSpread = 0, goalSpread = 0;
    bool launchFixed = true;  // the launch is seen exactly at the gun
};

// By the ids that battle configurations know; null for an unknown one.
const FreeShotSettings* _getFreeShotSettings(std::string_view id);
const FlyShotSettings* _getFlycShotSettings(std::string_view id);

}  // namespace qor
