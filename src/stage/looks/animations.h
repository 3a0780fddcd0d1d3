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

// Settings of one picture of an animation.
struct ComplexElement {
    std::string_view picture;
    StageLayer layer = EFFECT_EARTH;
    // Adds the difference between the animation's layer and the first element's layer to `layer`.
    bool layerIsRelative = false;
    Point registrationPoint{0.5, 0.5};  // the picture's origin, as a fraction of its size
    IntPoint shift = {};                // pixels from the animation's position
    bool orbits = false;                // rotates `shift` with the animation; it applies at 180 degrees
    bool rotates = false;               // the picture turns to the animation's angle
    bool smooth = false;                // filtered when scaled or rotated
    bool stretches = false;             // follows Animation::_setScale
    RenderLoopDefinition loop = {};
    bool still = false;  // only shows `startFrame`
    int startFrame = 1;
    QualityType kind = QualityType::DEFAULT;
    Blend blend = Blend::normal;
    uint32_t trailColor = 0;  // ARGB; 0: a projectile with this picture draws no trail
};

// Settings of an animation on the battlefield, such as an explosion.
struct AnimationSettings {
    std::string_view id;
    std::vector<ComplexElement> elements;
    bool autoRemove = true;  // each picture is removed after its last frame
    int angleStep = 1;       // degrees; angles are rounded toward 0 to a multiple of it. 0: not rounded
    bool showsOneAtRandom = false;  // shows one of the elements instead of all
    bool leavesScorchMark = false;
    // Segments of the pictures' loops that repeat until the animation's owner ends them.
    std::vector<int> heldSegments = {};
};

const std::map<std::string_view, AnimationSettings>& allAnimations();
// Finds an animation by the id that the balance values and maps use. Returns null if the id is unknown.
const AnimationSettings* _getAnimationSettings(std::string_view id);

// Finds a building site's animation by the id in the tower's balance values. Returns null if it is unknown.
const AnimationSettings* _getBuildAnimation(std::string_view id);

}  // namespace qor
