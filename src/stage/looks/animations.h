#pragma once

#include <map>
#include <string_view>
#include <vector>

#include "base/point.h"
#include "display/color.h"
#include "stage/layers.h"
#include "stage/pictures/quality.h"
#include "stage/pictures/render_loop.h"

namespace qor {

// One picture of an animation.
struct ComplexElement {
    std::string_view picture;
    StageLayer layer = EFFECT_EARTH;
    // Its layer is meant for an animation on the first element's layer, and moves with the animation's.
    bool layerDynamic = false;
    Point registrationPoint{0.5, 0.5};  // of the picture, in parts of its size
    IntPoint shift = {};                // from the animation's place
    bool orbits = false;                // the shift turns with the angle; it is given for 180 degrees
    bool turns = false;
    bool smooth = false;
    bool stretches = false;
    RenderLoopDefinition loop = {};
    bool still = false;  // shows its first frame
    int startFrame = 1;
    QualityType kind = QualityType::DEFAULT;
    Blend blend = Blend::normal;
    uint32_t trail = 0;  // the colour of the line that it draws, ARGB
};

// What an effect on the battlefield is made of.
struct AnimationSettings {
    std::string_view id;
    std::vector<ComplexElement> elements;
    bool autoRemove = true;  // each picture goes with its last frame
    int byDegree = 1;        // it turns in such steps; 0: to any angle
    bool anyOne = false;     // only one of the elements is shown, by chance
    bool burns = false;      // leaves a mark on the ground
    // Segments of the pictures' loops that last until the animation's owner lets it go on.
    std::vector<int> loopIndexs = {};
};

const std::map<std::string_view, AnimationSettings>& allAnimations();
// By the id that battle configurations and maps know; null for an unknown one.
const AnimationSettings* _getAnimationSettings(std::string_view id);

// The building site by the name that a tower's configuration gives.
const AnimationSettings* _getBuildAnimation(std::string_view id);

}  // namespace qor
