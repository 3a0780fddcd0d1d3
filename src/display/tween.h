#pragma once

#include <functional>
#include <utility>
#include <vector>

#include "display/display_object.h"

namespace qor {

// Maps the elapsed part of the time (0 to 1) to the progress of the value (0 to 1).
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
    int delay = 0;          // frames
    bool pingPong = false;  // repeat forwards and backwards forever
    std::function<void()> done = {};
};

// Changes properties of an object gradually. If a newer tween changes the same property of the object, the
// older tween stops changing it and never calls its `done`. A tween ends when its object is destroyed.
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

// If `frames` and `options.delay` are 0, this sets the properties immediately, calls `options.done` and
// returns null.
WeakRef<Tween> tween(DisplayObject& target, int frames, TargetValues targetValues, TweenOptions options = {});

void stopTweens(DisplayObject& target);
void stopAllTweens();

// The main loop calls this once per displayed frame.
void stepTweens();

}  // namespace qor
