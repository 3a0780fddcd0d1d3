#pragma once

#include <algorithm>

namespace qor {

// The layers of the battlefield, from bottom to top.
enum StageLayer {
    NO_REGISTER = -1,  // no layer for the whole animation: each of its pictures has its own
    MAP_SKIN,
    MAP_INFECTION,
    MAP_DESTROY,  // scorch marks
    SHADOWS,
    AURA_EARTH,
    UNIT_EARTH,     // land units and towers, sorted by y
    EFFECT_BITMAP,  // trails of projectiles
    EFFECT_EARTH,
    AURA_AIR,
    UNIT_AIR,
    EFFECT_AIR,
    EFFECT_GLOBAL,  // dust in the air
    FOG_OF_WAR,
    GRAPHICS_GUI,        // health bars, circles that show ranges
    GRAPHICS_GUI_CLICK,  // invisible buttons of units and towers
    CHECKPOINT,
    CURSOR,
    TOTAL_LAYERS
};

constexpr StageLayer clampLayer(int number) {
    return static_cast<StageLayer>(std::clamp<int>(number, MAP_SKIN, TOTAL_LAYERS - 1));
}

}  // namespace qor
