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
    // If false, the picture is always drawn on `layer`. If true, it moves to a higher or lower layer together
    // with the whole animation.
    bool layerIsRelative = false;
    Point registrationPoint{0.5, 0.5};  // the picture's origin, as a fraction of its width and height
    IntPoint shift = {};                // from the animation's position to the picture's origin, in pixels
    // Whether `shift` is rotated with the animation. If so, `shift` is for an animation that points down.
    bool orbits = false;
    bool rotates = false;    // whether the picture turns with the animation
    bool smooth = false;     // whether to smooth the picture when scaled or rotated
    bool stretches = false;  // whether Animation::_setScale scales the picture
    RenderLoopDefinition loop = {};
    bool still = false;  // only shows the frame `startFrame`
    int startFrame = 1;
    QualityType kind = QualityType::DEFAULT;
    Blend blend = Blend::normal;
    uint32_t trailColor = 0;  // ARGB; 0: the projectile has no trail
};

struct AnimationSettings {
    std::string_view id;
    std::vector<ComplexElement> elements;
    bool autoRemove = true;  // each element is removed after its last frame
    int angleStep = 1;       // degrees; the angle is rounded to a multiple of this. 0: no rounding
    bool showsOneAtRandom = false;
    bool leavesScorchMark = false;
    // Indexes of the loop segments that repeat until the animation's owner ends them.
    std::vector<int> heldSegments = {};
};

const std::map<std::string_view, AnimationSettings>& allAnimations();
// Returns null if the id is unknown.
const AnimationSettings* _getAnimationSettings(std::string_view id);

// Returns the animation of a tower's building site, or null if the id is unknown.
const AnimationSettings* _getBuildAnimation(std::string_view id);

}  // namespace qor
