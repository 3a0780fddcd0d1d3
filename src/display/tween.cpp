/*
 * Moves numeric properties of display objects towards target values, one displayed frame at a
 * time. New tweens go into one global list; each frame advances the tweens in it and then removes
 * the finished ones. Ending a tween only sets a flag, and the removal waits while a frame is being
 * processed, so callbacks may start or stop tweens then. A tween that begins takes its properties
 * away from those already running on the same object.
 */
#include "display/tween.h"

#include <cmath>

namespace qor {

namespace ease {
double quadOut(double t) { return 1 - (1 - t) * (1 - t); }
// The power alone would give 2^-10, about 0.001, at t = 0, so the start is pinned to exactly 0.
double exponentialIn(double t) { return t <= 0 ? 0 : std::exp2(10 * (t - 1)); }
double exponentialOut(double t) { return t >= 1 ? 1 : 1 - std::exp2(-10 * t); }
}  // namespace ease

class Tweens {
public:
    static std::vector<Own<Tween>>& all() {
        // This vector is never destroyed, because static objects may still use it when the program ends.
        static auto* tweens = new std::vector<Own<Tween>>;
        return *tweens;
    }

    static WeakRef<Tween> add(DisplayObject& target, int frames, TargetValues targetValues,
                              TweenOptions options) {
        Own<Tween> tween = make<Tween>();
        tween->m_target = target;
        tween->m_frames = std::max(0, frames);
        tween->m_delay = options.delay;
        for (const auto& [property, to] : targetValues) tween->m_changes.push_back({property, 0, to});
        tween->m_options = std::move(options);
        const WeakRef<Tween> link = *tween;
        all().push_back(std::move(tween));
        if (link->m_delay <= 0) {
            link->begin();
            if (link->m_frames == 0) link->step();
        }
        sweep();
        return link;
    }

    static void step() {
        // Tweens that are added during this loop start with the next frame.
        ++s_updating;
        // A callback may append to the vector and reallocate it, so the loop uses an index and a
        // fixed count instead of iterators.
        const size_t count = all().size();
        for (size_t i = 0; i < count; ++i) all()[i]->step();
        --s_updating;
        sweep();
    }

    static void stop(const DisplayObject& target) {
        for (const Own<Tween>& tween : all())
            if (tween->m_target == &target) tween->stop();
    }

    static void sweep() {
        if (s_updating == 0)
            std::erase_if(all(), [](const Own<Tween>& tween) { return tween->m_isFinished; });
    }

    static void stopConflicting(const Tween& by) {
        for (const Own<Tween>& other : all()) {
            // A tween still waiting for its delay keeps its changes; it takes the properties over
            // when it begins itself.
            if (other.get() == &by || !other->m_started || !(other->m_target == by.m_target)) continue;
            const size_t taken = std::erase_if(other->m_changes, [&](const Tween::PropertyChange& way) {
                return std::any_of(
                    by.m_changes.begin(), by.m_changes.end(),
                    [&](const Tween::PropertyChange& own) { return own.property == way.property; });
            });
            if (taken > 0) other->m_options.done = nullptr;
            if (other->m_changes.empty()) other->m_isFinished = true;
        }
    }

private:
    static inline int s_updating = 0;
};

void Tween::begin() {
    m_started = true;
    Tweens::stopConflicting(*this);
    for (PropertyChange& way : m_changes) way.from = (*m_target).*way.property;
}

void Tween::step() {
    if (m_isFinished) return;
    if (!m_target) {
        m_isFinished = true;
        return;
    }
    if (!m_started) {
        // With a delay of 2 and 4 frames, the first step counts down to 1, the second begins, and
        // the third makes the first change, at t = 1/4.
        if (--m_delay > 0) return;
        begin();
        if (m_frames > 0) return;
    }
    m_elapsed = std::min(m_frames, m_elapsed + 1);
    apply();
    if (m_elapsed < m_frames) return;
    if (m_options.pingPong && m_frames > 0) {
        m_isReversed = !m_isReversed;
        m_elapsed = 0;
        return;
    }
    m_isFinished = true;
    // The callback may start a tween whose sweep() deletes this one, so the function moves to a
    // local variable and no member is used after the call.
    const std::function<void()> done = std::move(m_options.done);
    if (done) callSafely(done);
}

// A tween that runs backwards follows the same easing curve from its end to its start.
void Tween::apply() {
    const double t = m_frames == 0 ? 1 : static_cast<double>(m_elapsed) / m_frames;
    const double way = m_options.ease(m_isReversed ? 1 - t : t);
    // At progress 1 the target is stored exactly, without rounding. With quadOut, a quarter of the
    // time from 0 to 100 gives 43.75.
    for (const PropertyChange& w : m_changes)
        (*m_target).*w.property = way == 1 ? w.to : w.from + (w.to - w.from) * way;
}

void Tween::stop() { m_isFinished = true; }

WeakRef<Tween> tween(DisplayObject& target, int frames, TargetValues targetValues, TweenOptions options) {
    return Tweens::add(target, frames, std::move(targetValues), std::move(options));
}

void stopTweens(DisplayObject& target) { Tweens::stop(target); }

void stopAllTweens() {
    for (const Own<Tween>& tween : Tweens::all()) tween->stop();
}

void stepTweens() { Tweens::step(); }

}  // namespace qor
