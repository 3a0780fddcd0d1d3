#pragma once

#include <functional>
#include <utility>
#include <vector>

#include "display/display_object.h"

namespace qor {

// An easing function: maps the elapsed part of the time (0 to 1) to the progress of the value (0 to 1).
using Ease = double (*)(double);
namespace ease {
double quadOut(double t);
double exponentialIn(double t);
double exponentialOut(double t);
}  // namespace ease

using Property = double DisplayObject::*;
using TargetValues = std::vector<std::pair<Property, double>>;

struct TweenOptions {
    Ease ease = ease::quadOut;
    int delay = 0;                    // frames before the tween starts
    bool pingPong = false;            // repeat forwards and backwards forever
    std::function<void()> done = {};  // called when the tween has finished
};

// Changes properties of an object over a number of displayed frames, starting with their values after the
// delay. If another tween changes the same property, it stops doing so and never calls its `done`. A tween
// ends when its object is destroyed.
class Tween : public Releasable {
public:
    void stop();  // keeps the current values and doesn't call `done`

private:
    friend class Tweens;
    struct PropertyChange {
        Property property;
        double from, to;
    };

    void begin();
    void step();
    void apply();

    WeakRef<DisplayObject> m_target;
    std::vector<PropertyChange> m_changes;
    TweenOptions m_options;
    int m_frames = 0, m_elapsed = 0;
    int m_delay = 0;
    bool m_started = false, m_isReversed = false, m_isFinished = false;
};

// Starts a tween. With 0 frames and no delay, the properties are set and `done` is called before this
// function returns null.
WeakRef<Tween> tween(DisplayObject& target, int frames, TargetValues targetValues, TweenOptions options = {});

void stopTweens(DisplayObject& target);
void stopAllTweens();

// Advances all tweens by one frame. The main loop calls this once per displayed frame.
void stepTweens();

}  // namespace qor
