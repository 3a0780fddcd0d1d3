#include "stage/shots.h"

#include "base/angles.h"
#include "base/geometry.h"

namespace qor {
namespace {

IntPoint spread(int range) {
    const auto one = [range] { return toInt32(range - screenDice().real() * 2 * range); };
    const int x = one();
    return {x, one()};
}

// One or two points to one side of the gun: the way bends out there before it turns to the target.
std::vector<Point> _getAnchers(IntPoint start, IntPoint goal) {
    const int side = screenDice().between(0, 1) == 0 ? 1 : -1;
    const double distance = screenDice().between(10, 49);
    const double bearing = _getAngle(start, goal);
    const auto anchor = [&](double turn, double far) {
        const Point way = _angleToPoint(bearing + 180 + side * turn);
        return Point{start._x + way.x * far, start._y + way.y * far};
    };
    const Point behind = anchor(30, distance), beside = anchor(90, 2 * distance);
    switch (screenDice().between(0, 2)) {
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
    : m_startShift(spread(settings.spread / 2)),  // still at the barrels
      m_goalShift(spread(settings.spread)) {
    const IntPoint from = start + m_startShift, to = goal + m_goalShift;
    const double bearing = _getAngle(from, to);
    const auto add = [&](std::string_view id, StageLayer layer, IntPoint at) {
        Animation& part = stage._addAmimation(id, layer, at, bearing);
        if (part._getTotalLoop() > 0) m_endsByItself = false;
        return WeakRef<Animation>(part);
    };
    if (!settings.main.empty()) {
        m_main = add(settings.main, layers.between, from);
        const std::string_view picture = _getAnimationSettings(settings.main)->elements[0].picture;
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
        m_main->_setScale(1, _getLenght(from, to) / m_length);
    }
    if (m_start) m_start->_setPosition(from);
    if (m_end) m_end->_setPosition(to);
}

// At once: a beam that outlasted its target would point at nothing.
void FreeShot::_remove() {
    for (const WeakRef<Animation>& part : {m_start, m_main, m_end})
        if (part) part->_breakOff();
}

FlyShot::FlyShot(Gstage& stage, const FlyShotSettings& settings, IntPoint gun, IntPoint target,
                 ShotLayers layers, int duration)
    : m_stage(stage),
      m_settings(settings),
      m_goalLayer(layers.goal),
      m_duration(duration),
      m_goalShift(spread(settings.goalSpread)),
      m_position(gun + spread(settings.startSpread)) {
    const IntPoint goal = target + m_goalShift;
    const IntPoint launch = settings.launchFixed ? gun : m_position;
    stage._addAmimation(settings.launch, layers.start, launch,
                        settings.turns ? _getAngle(launch, target) : 0);
    m_fly = stage._addAmimation(settings.fly, layers.between, m_position,
                                settings.turns ? _getAngle(m_position, goal) : 0);
    m_trail = _getAnimationSettings(settings.fly)->elements[0].trail;

    m_way = {_getPointFromIntPoint(m_position)};
    if (settings.swingsOut)
        for (const Point anchor : _getAnchers(m_position, goal)) m_way.push_back(anchor);
    m_way.push_back(_getPointFromIntPoint(goal));
}

FlyShot::~FlyShot() {
    if (m_fly) m_fly->_remove();
}

bool FlyShot::_update(IntPoint target) {
    const IntPoint goal = target + m_goalShift;
    m_way.back() = _getPointFromIntPoint(goal);
    if (++m_passed >= m_duration) {
        m_stage._addAmimation(m_settings.boom, m_goalLayer, goal);
        return false;
    }
    const IntPoint before = std::exchange(m_position, place());
    if (m_trail != 0) m_stage._drawLine(before, m_position, m_trail);
    if (m_fly) m_fly->_setPosition(m_position);
    return true;
}

// A Bezier curve; with two points a straight line.
IntPoint FlyShot::place() const {
    const double part = static_cast<double>(m_passed) / m_duration;
    std::vector<Point> points = m_way;
    for (size_t count = points.size() - 1; count > 0; --count)
        for (size_t i = 0; i < count; ++i) {
            points[i].x += (points[i + 1].x - points[i].x) * part;
            points[i].y += (points[i + 1].y - points[i].y) * part;
        }
    return _getIntPointFromPoint(points[0]);
}

}  // namespace qor
