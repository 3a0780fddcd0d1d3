#pragma once

#include <functional>
#include <utility>
#include <vector>

#include "display/display_object.h"

namespace qor {

// How a value goes from 0 to 1.
using Ease = double (*)(double);
namespace ease {
double quadOut(double t);  // when nothing is said
double exponentialIn(double t);
double exponentialOut(double t);
}  // namespace ease

using Property = double DisplayObject::*;
using Goals = std::vector<std::pair<Property, double>>;

struct TweenOptions {
    Ease ease = ease::quadOut;
    int delay = 0;                    // frames before it begins
    bool pingPong = false;            // back and forth without end
    std::function<void()> done = {};  // the end step
};

// Changes properties of an object over a number of displayed frames. It begins with the values that it finds
// when its delay has passed, and takes each of its properties from any other tween, whose end step then never
// runs. It ends with its object.
class Tween : public Releasable {
public:
    void stop();  // leaves all as it is, without the end step

private:
    friend class Tweens;
    struct Way {
        Property property;
        double from, to;
    };

    void begin();
    void step();
    void apply();

    WeakRef<DisplayObject> m_target;
    std::vector<Way> m_ways;
    TweenOptions m_options;
    int m_frames = 0, m_passed = 0;
    int m_delay = 0;
    bool m_begun = false, m_backward = false, m_ended = false;
};

// With 0 frames and no delay all is done before this returns, the end step too; the link is then null.
WeakRef<Tween> tween(DisplayObject& target, int frames, Goals goals, TweenOptions options = {});

void stopTweens(DisplayObject& target);
void stopAllTweens();  // of the program, without end steps

// The frame driver calls this once a frame.
void stepTweens();

}  // namespace qor
