/*
 * Shows two kinds of shots as animations on the stage. FreeShot stretches a beam between two
 * points, which its owner can move with `_updatePosition`; FlyShot moves a projectile along a
 * curve, one step per `_update`, until its flight time is over and the explosion appears. Both
 * choose a random goal shift once and add it to each new target position, so a shot keeps its
 * scatter without trembling. The animations are held by weak references, which are checked before
 * use because an animation may be gone before its shot.
 */
#include "stage/shots.h"

#include "base/angles.h"
#include "base/geometry.h"

namespace qor {
namespace {

// Returns a random shift of up to `range` pixels in x and in y.
IntPoint randomShift(int range) {
    // With a range of 10, a random value of 0.25 gives 10 - 5 = 5, and 0.75 gives -5.
    const auto randomValue = [range] { return toInt32(range - screenRandom().real() * 2 * range); };
    const int x = randomValue();
    return {x, randomValue()};
}

// Returns one or two control points for the flight path, a Bezier curve. The points lie behind or beside the
// gun, so that the projectile makes a detour.
std::vector<Point> _getAnchers(IntPoint start, IntPoint goal) {
    const int side = screenRandom().between(0, 1) == 0 ? 1 : -1;
    const double distance = screenRandom().between(10, 49);
    const double bearing = _getAngle(start, goal);
    const auto anchor = [&](double turn, double length) {
        // `bearing` + 180 points away from the goal. With a bearing of 0, side 1 and a distance of
        // 20, `behind` lies 20 pixels away at 210 degrees, and `beside` 40 pixels away at 270
        // degrees.
        const Point way = _angleToPoint(bearing + 180 + side * turn);
        return Point{start._x + way.x * length, start._y + way.y * length};
    };
    const Point behind = anchor(30, distance), beside = anchor(90, 2 * distance);
    // Together with start and goal, one point makes a quadratic curve and two make a cubic one.
    switch (screenRandom().between(0, 2)) {
        case 0:
            return {behind};
        case 1:
            return {beside};
        default:
            return {behind, beside};
    }
}

}  // namespace

FreeShot::FreeShot(Gstage& stage, const FreeShotSettings& settings, IntPoint start, IntPoint goal,
                   ShotLayers layers)
    : m_startShift(randomShift(settings.spread / 2)),  // small, so that the beam still starts at the gun
      m_goalShift(randomShift(settings.spread)) {
    const IntPoint from = start + m_startShift, to = goal + m_goalShift;
    const double bearing = _getAngle(from, to);
    const auto add = [&](std::string_view id, StageLayer layer, IntPoint at) {
        Animation& part = stage._addAmimation(id, layer, at, bearing);
        // One such part is enough to make the whole beam last until `_remove`.
        if (part._getTotalLoop() > 0) m_endsByItself = false;
        return WeakRef<Animation>(part);
    };
    if (!settings.main.empty()) {
        m_main = add(settings.main, layers.between, from);
        const std::string_view picture = _getAnimationSettings(settings.main)->elements[0].picture;
        // `_updatePosition` divides by this length, so it must be set before the call below.
        m_length = stage._getPictures()._getRenderPrototype(picture)->_sizeOfRender._y;
    }
    m_start = add(settings.start, layers.start, from);
    m_end = add(settings.end, layers.goal, to);
    _updatePosition(start, goal);
}

void FreeShot::_updatePosition(IntPoint start, IntPoint goal) {
    const IntPoint from = start + m_startShift, to = goal + m_goalShift;
    if (m_main) {
        m_main->_setPosition(from);
        m_main->_setAngle(_getAngle(from, to));
        // Only the picture's y axis is stretched: a picture 100 pixels high becomes 2.5 times as
        // long for a distance of 250, and its width stays the same.
        m_main->_setScale(1, _getLenght(from, to) / m_length);
    }
    if (m_start) m_start->_setPosition(from);
    if (m_end) m_end->_setPosition(to);
}

// Ends the beam's animations immediately, because the target may already be gone.
void FreeShot::_remove() {
    for (const WeakRef<Animation>& part : {m_start, m_main, m_end})
        if (part) part->_breakOff();
}

// Keeps references to the stage and the settings, so both must outlive the shot. The launch
// animation isn't remembered and stays where it was added.
FlyShot::FlyShot(Gstage& stage, const FlyShotSettings& settings, IntPoint gun, IntPoint target,
                 ShotLayers layers, int duration)
    : m_stage(stage),
      m_settings(settings),
      m_goalLayer(layers.goal),
      m_duration(duration),
      m_goalShift(randomShift(settings.goalSpread)),
      m_position(gun + randomShift(settings.startSpread)) {
    const IntPoint goal = target + m_goalShift;
    const IntPoint launch = settings.launchesAtMuzzle ? gun : m_position;
    stage._addAmimation(settings.launch, layers.start, launch,
                        settings.pointsAtTarget ? _getAngle(launch, target) : 0);
    m_fly = stage._addAmimation(settings.fly, layers.between, m_position,
                                settings.pointsAtTarget ? _getAngle(m_position, goal) : 0);
    m_trailColor = _getAnimationSettings(settings.fly)->elements[0].trailColor;

    m_way = {_getPointFromIntPoint(m_position)};
    if (settings.fliesInCurve)
        for (const Point anchor : _getAnchers(m_position, goal)) m_way.push_back(anchor);
    // The goal must be the last point, because `_update` overwrites the last one.
    m_way.push_back(_getPointFromIntPoint(goal));
}

// Removes the projectile after a hit, and also if the shot is destroyed in flight.
FlyShot::~FlyShot() {
    if (m_fly) m_fly->_remove();
}

bool FlyShot::_update(IntPoint target) {
    const IntPoint goal = target + m_goalShift;
    // Only the end of the curve follows the target; the start and the control points stay. The
    // projectile thus bends towards a moving target and still arrives on time.
    m_way.back() = _getPointFromIntPoint(goal);
    // With a duration of 30, 29 calls move the projectile and the 30th explodes it. A duration of
    // 0 or less explodes at the first call, so currentPosition() never divides by zero.
    if (++m_elapsedTicks >= m_duration) {
        m_stage._addAmimation(m_settings.explosion, m_goalLayer, goal);
        return false;
    }
    // Keeps the old position as the start of this tick's piece of the trail.
    const IntPoint before = std::exchange(m_position, currentPosition());
    if (m_trailColor != 0) m_stage._drawLine(before, m_position, m_trailColor);
    if (m_fly) m_fly->_setPosition(m_position);
    return true;
}

// Uses De Casteljau's algorithm for Bezier curves.
IntPoint FlyShot::currentPosition() const {
    const double part = static_cast<double>(m_elapsedTicks) / m_duration;
    std::vector<Point> points = m_way;
    // Each pass replaces neighbouring points by a point between them, until one is left. For (0,
    // 0), (10, 20), (20, 0) and half the time, the first pass gives (5, 10), (15, 10) and the
    // second (10, 10). It works on a copy, since m_way is needed again in the next tick.
    for (size_t count = points.size() - 1; count > 0; --count)
        for (size_t i = 0; i < count; ++i) {
            points[i].x += (points[i + 1].x - points[i].x) * part;
            points[i].y += (points[i + 1].y - points[i].y) * part;
        }
    return _getIntPointFromPoint(points[0]);
}

}  // namespace qor
