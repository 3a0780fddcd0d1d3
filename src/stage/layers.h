#pragma once

#include <algorithm>

namespace qor {

// The battlefield's pictures lie in these, the lowest first.
enum StageLayer {
    NO_REGISTER = -1,
    MAP_SKIN,
    MAP_INFECTION,
    MAP_DESTROY,  // scorch marks
    SHADOWS,
    AURA_EARTH,
    UNIT_EARTH,  // land units and towers: the nearer ones cover those behind them
    EFFECT_BITMAP,
    EFFECT_EARTH,
    AURA_AIR,
    UNIT_AIR,
    EFFECT_AIR,
    EFFECT_GLOBAL,  // dust
    FOG_OF_WAR,
    GRAPHICS_GUI,        // health bars, ranges
    GRAPHICS_GUI_CLICK,  // where units and towers can be clicked
    CHECKPOINT,
    CURSOR,
    TOTAL_LAYERS
};

// What data files and arithmetic give.
constexpr StageLayer nearestLayer(int number) {
    return static_cast<StageLayer>(std::clamp<int>(number, MAP_SKIN, TOTAL_LAYERS - 1));
}

}  // namespace qor
