#include "display/tween.h"

#include <cmath>

namespace qor {

namespace ease {
double quadOut(double t) { return 1 - (1 - t) * (1 - t); }
double exponentialIn(double t) { return t <= 0 ? 0 : std::exp2(10 * (t - 1)); }
double exponentialOut(double t) { return t >= 1 ? 1 : 1 - std::exp2(-10 * t); }
}  // namespace ease

class Tweens {
public:
    static std::vector<Own<Tween>>& all() {
        static auto* tweens = new std::vector<Own<Tween>>;  // outlives every static object
        return *tweens;
    }

    static WeakRef<Tween> add(DisplayObject& target, int frames, Goals goals, TweenOptions options) {
        Own<Tween> tween = make<Tween>();
        tween->m_target = target;
        tween->m_frames = std::max(0, frames);
        tween->m_delay = options.delay;
        for (const auto& [property, to] : goals) tween->m_ways.push_back({property, 0, to});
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
        // New ones begin with the next frame; those that end meanwhile stay in the list until all have moved.
        ++s_walking;
        const size_t count = all().size();
        for (size_t i = 0; i < count; ++i) all()[i]->step();
        --s_walking;
        sweep();
    }

    static void stop(const DisplayObject& target) {
        for (const Own<Tween>& tween : all())
            if (tween->m_target == &target) tween->stop();
    }

    static void sweep() {
        if (s_walking == 0) std::erase_if(all(), [](const Own<Tween>& tween) { return tween->m_ended; });
    }

    static void takeOver(const Tween& by) {
        for (const Own<Tween>& other : all()) {
            if (other.get() == &by || !other->m_begun || !(other->m_target == by.m_target)) continue;
            const size_t taken = std::erase_if(other->m_ways, [&](const Tween::Way& way) {
                return std::any_of(by.m_ways.begin(), by.m_ways.end(),
                                   [&](const Tween::Way& own) { return own.property == way.property; });
            });
            if (taken > 0) other->m_options.done = nullptr;
            if (other->m_ways.empty()) other->m_ended = true;
        }
    }

private:
    static inline int s_walking = 0;
};

void Tween::begin() {
    m_begun = true;
    Tweens::takeOver(*this);
    for (Way& way : m_ways) way.from = (*m_target).*way.property;
}

void Tween::step() {
    if (m_ended) return;
    if (!m_target) {
        m_ended = true;
        return;
    }
    if (!m_begun) {
        if (--m_delay > 0) return;
        begin();
        if (m_frames > 0) return;
    }
    m_passed = std::min(m_frames, m_passed + 1);
    apply();
    if (m_passed < m_frames) return;
    if (m_options.pingPong && m_frames > 0) {
        m_backward = !m_backward;
        m_passed = 0;
        return;
    }
    m_ended = true;
    const std::function<void()> done = std::move(m_options.done);
    if (done) callSafely(done);
}

// Backward it is the same way, played from its end.
void Tween::apply() {
    const double t = m_frames == 0 ? 1 : static_cast<double>(m_passed) / m_frames;
    const double way = m_options.ease(m_backward ? 1 - t : t);
    for (const Way& w : m_ways) (*m_target).*w.property = way == 1 ? w.to : w.from + (w.to - w.from) * way;
}

void Tween::stop() { m_ended = true; }

WeakRef<Tween> tween(DisplayObject& target, int frames, Goals goals, TweenOptions options) {
    return Tweens::add(target, frames, std::move(goals), std::move(options));
}

void stopTweens(DisplayObject& target) { Tweens::stop(target); }

void stopAllTweens() {
    for (const Own<Tween>& tween : Tweens::all()) tween->stop();
}

void stepTweens() { Tweens::step(); }

}  // namespace qor
