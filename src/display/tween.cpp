#include "display/tween.h"

#include <cmath>

namespace qor {

namespace ease {
double linear(double t) { return t; }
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

    static Ref<Tween> add(DisplayObject& target, int frames, Goals goals, TweenOptions options) {
        Own<Tween> tween = make<Tween>();
        tween->m_target = target;
        tween->m_frames = std::max(0, frames);
        tween->m_delay = options.delay;
        for (const auto& [property, to] : goals) tween->m_ways.push_back({property, 0, to});
        if (!options.path.empty()) {
            tween->m_ways.push_back({&DisplayObject::x, 0, options.path.back().x});
            tween->m_ways.push_back({&DisplayObject::y, 0, options.path.back().y});
        }
        tween->m_options = std::move(options);
        const Ref<Tween> link = *tween;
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
    if (!m_options.path.empty()) {
        m_path = {{m_target->x, m_target->y}};
        m_path.insert(m_path.end(), m_options.path.begin(), m_options.path.end());
    }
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
    m_passed = std::min<double>(m_frames, m_passed + 1);
    apply();
    if (m_passed < m_frames) return;
    if (m_options.swing && m_frames > 0) {
        m_backward = !m_backward;
        m_passed = 0;
        return;
    }
    m_ended = true;
    const std::function<void()> done = std::move(m_options.done);
    if (done) guarded(done);
}

// Backward it is the same way, played from its end.
void Tween::apply() {
    const double t = m_frames == 0 ? 1 : m_passed / m_frames;
    const double way = m_options.ease(m_backward ? 1 - t : t);
    for (const Way& w : m_ways) (*m_target).*w.property = way == 1 ? w.to : w.from + (w.to - w.from) * way;
    if (m_path.size() < 3 || way == 1) return;

    // A smooth curve through all points.
    const double along = way * static_cast<double>(m_path.size() - 1);
    const int last = static_cast<int>(m_path.size()) - 1;
    const int i = std::clamp(static_cast<int>(std::floor(along)), 0, last - 1);
    const double f = along - i;
    const auto curve = [&](double Point::*axis) {
        const double b = m_path[i].*axis, c = m_path[i + 1].*axis;
        const double a = i > 0 ? m_path[i - 1].*axis : 2 * b - c;
        const double d = i + 1 < last ? m_path[i + 2].*axis : 2 * c - b;
        return b + f * ((c - a) + f * ((2 * a - 5 * b + 4 * c - d) + f * (3 * (b - c) + d - a))) / 2;
    };
    for (const Way& w : m_ways) {
        if (w.property == &DisplayObject::x) m_target->x = curve(&Point::x);
        if (w.property == &DisplayObject::y) m_target->y = curve(&Point::y);
    }
}

double Tween::progress() const { return m_frames == 0 ? 1 : m_passed / m_frames; }

void Tween::seek(double progress) {
    if (m_ended || !m_target) return;
    if (!m_begun) begin();
    m_passed = std::clamp(progress, 0.0, 1.0) * m_frames;
    apply();
}

void Tween::restart() {
    m_backward = false;
    seek(0);
}

void Tween::stop() { m_ended = true; }

Ref<Tween> tween(DisplayObject& target, int frames, Goals goals, TweenOptions options) {
    return Tweens::add(target, frames, std::move(goals), std::move(options));
}

void stopTweens(DisplayObject& target) { Tweens::stop(target); }

void stopAllTweens() {
    for (const Own<Tween>& tween : Tweens::all()) tween->stop();
}

void stepTweens() { Tweens::step(); }

}  // namespace qor
