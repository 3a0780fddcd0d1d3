/*
 * Computes collisions and distances of points, lines, circles, rectangles and polygons. The free
 * functions keep no state; some truncate to whole pixels and others keep fractions, so two tests
 * of the same shapes can differ slightly at an edge. PseudoPolygon holds state: it stores corners
 * relative to its position, and updateLines() derives the edges and the bounding box from both.
 */
#include "base/geometry.h"

#include <algorithm>

#include "base/errors.h"
#include "base/maths.h"

namespace qor {
namespace {

double squared(Point a, Point b) { return (a.x - b.x) * (a.x - b.x) + (a.y - b.y) * (a.y - b.y); }

// Returns whether all values are less, or all are greater, than both `a` and `b`.
bool separated(const std::array<double, 4>& values, double a, double b) {
    // Both comparisons are strict, so shapes that only touch aren't separated.
    const double lowest = std::min(a, b), highest = std::max(a, b);
    return std::all_of(values.begin(), values.end(), [&](double v) { return v > highest; }) ||
           std::all_of(values.begin(), values.end(), [&](double v) { return v < lowest; });
}

// Returns whether the rectangle's projection onto the line through `a` and `b` overlaps the segment between
// `a` and `b`.
bool overlapOnAxis(Point a, Point b, const std::array<Point, 4>& corners) {
    std::array<double, 4> values;
    if (a.x == b.x) {
        std::transform(corners.begin(), corners.end(), values.begin(), [](Point p) { return p.y; });
        return !separated(values, a.y, b.y);
    }
    if (a.y == b.y) {
        std::transform(corners.begin(), corners.end(), values.begin(), [](Point p) { return p.x; });
    } else {
        // The line is y = slope * x - c, and the formula below gives the x where the perpendicular
        // through p meets it. As the line isn't vertical, x alone orders the points on it. For a =
        // (0, 0), b = (2, 2) and p = (4, 0), c is 0 and k is 0.5, so p lands on x = 2, the end of
        // the segment.
        const double slope = (a.y - b.y) / (a.x - b.x);
        const double inverse = 1 / slope;
        const double c = b.x * slope - b.y;
        const double k = 1 / (slope + inverse);
        std::transform(corners.begin(), corners.end(), values.begin(),
                       [&](Point p) { return (p.y + c + p.x * inverse) * k; });
    }
    return !separated(values, a.x, b.x);
}

}  // namespace

double _getDistanceByPoint(Point a, Point b) {
    const double dx = b.x - a.x, dy = b.y - a.y;
    return std::sqrt(dx * dx + dy * dy);
}

double _countDistance(IntPoint a, IntPoint b) {
    const double dx = b._x - a._x, dy = b._y - a._y;
    return std::sqrt(dx * dx + dy * dy);
}

int _getLenght(IntPoint a, IntPoint b) { return toInt32(_countDistance(a, b)); }

Point _getVectorFromPoint(Point from, Point to) {
    // The x difference comes first, so the angle is measured from the y axis; that's why x is its
    // sine and y its cosine.
    const double angle = arcTangent2(to.x - from.x, to.y - from.y);
    return {sine(angle), cosine(angle)};
}

std::optional<Point> _lineLineColistion(const Line& one, const Line& other, bool segments) {
    // Each line becomes a * x + b * y + c = 0. The determinant of the pair is 0 if they are
    // parallel, even if they coincide.
    const double a1 = one.b.y - one.a.y, b1 = one.a.x - one.b.x;
    const double c1 = one.b.x * one.a.y - one.a.x * one.b.y;
    const double a2 = other.b.y - other.a.y, b2 = other.a.x - other.b.x;
    const double c2 = other.b.x * other.a.y - other.a.x * other.b.y;
    const double determinant = a1 * b2 - a2 * b1;
    if (determinant == 0) return {};
    const Point meeting{(b1 * c2 - b2 * c1) / determinant, (a2 * c1 - a1 * c2) / determinant};
    if (segments) {
        // `meeting` is on both lines, so it lies within a segment if neither end is farther away
        // than the segment is long.
        const double length1 = squared(one.a, one.b), length2 = squared(other.a, other.b);
        if (squared(meeting, one.b) > length1 || squared(meeting, one.a) > length1 ||
            squared(meeting, other.b) > length2 || squared(meeting, other.a) > length2)
            return {};
    }
    return meeting;
}

std::optional<int> _getDistancePointToLine(IntPoint a, IntPoint b, IntPoint point, bool toEnds) {
    if (a == b) b = {b._x + 1, b._y + 1};  // avoids a division by zero
    const double dx = b._x - a._x, dy = b._y - a._y;
    // Position of the nearest point along the line, 0 at a and 1 at b. For a = (0, 0), b = (10, 0)
    // and point (4, 3), t is 0.4 and the distance 3.
    const double t = ((point._x - a._x) * dx + (point._y - a._y) * dy) / (dx * dx + dy * dy);
    if (t < 0) return toEnds ? std::optional(_getLenght(a, point)) : std::nullopt;
    if (t > 1) return toEnds ? std::optional(_getLenght(b, point)) : std::nullopt;
    return _getLenght({toInt32(a._x + t * dx), toInt32(a._y + t * dy)}, point);
}

CircleCollionInfo _lineIntersectCircleWithInfo(const Circle& circle, const Line& line) {
    const Point A = line.a, B = line.b, C = circle.centre;
    // Puts A + u * (B - A) into the circle's equation, which gives a * u * u + b * u + c = 0. From
    // (-10, 0) to (10, 0) with radius 5 around (0, 0), u is 0.25 and 0.75, so the hits are (-5, 0)
    // and (5, 0).
    const double a = (B.x - A.x) * (B.x - A.x) + (B.y - A.y) * (B.y - A.y);
    const double b = 2 * ((B.x - A.x) * (A.x - C.x) + (B.y - A.y) * (A.y - C.y));
    const double c = C.x * C.x + C.y * C.y + A.x * A.x + A.y * A.y - 2 * (C.x * A.x + C.y * A.y) -
                     static_cast<double>(circle.radius) * circle.radius;
    const double d = b * b - 4 * a * c;
    CircleCollionInfo info;
    // A tangent has d = 0 and counts as a miss. So does a segment with equal ends, whose a = 0
    // would be a divisor below.
    if (!(d > 0)) return info;

    const double root = std::sqrt(d);
    const double leaves = (-b + root) / (2 * a), enters = (-b - root) / (2 * a);
    const auto within = [](double u) { return u >= 0 && u <= 1; };
    const auto at = [&](double u) {
        const double f = 1 - u;
        return Point{B.x + f * (A.x - B.x), B.y + f * (A.y - B.y)};
    };
    if (within(enters)) info._enter = at(enters);
    if (within(leaves)) info._exit = at(leaves);
    // Without a hit on the segment, both roots on the same side of it mean that it's outside; one
    // on either side means that the circle encloses it.
    if (!info._intersects()) info._inside = !((leaves < 0 && enters < 0) || (leaves > 1 && enters > 1));
    return info;
}

bool _lineCircleCollsion(const Circle& circle, const Line& line) {
    const IntPoint centre = _getIntPointFromPoint(circle.centre);
    const IntPoint a = _getIntPointFromPoint(line.a), b = _getIntPointFromPoint(line.b);
    // Ends in the same pixel give no direction, and `along` would divide by zero.
    if (a == b) return false;
    const double dx = b._x - a._x, dy = b._y - a._y;
    const double along = ((centre._x - a._x) * dx + (centre._y - a._y) * dy) / (dx * dx + dy * dy);
    const double t = std::clamp(along, 0.0, 1.0);
    const double x = centre._x - (a._x + dx * t), y = centre._y - (a._y + dy * t);
    return x * x + y * y <= static_cast<double>(circle.radius) * circle.radius;
}

std::array<Point, 4> Rectangle::corners() const {
    return {Point{x, y}, Point{x + width, y}, Point{x + width, y + height}, Point{x, y + height}};
}

Rectangle _getRectangleFromPoints(std::span<const Point> points) {
    const auto byX =
        std::minmax_element(points.begin(), points.end(), [](Point a, Point b) { return a.x < b.x; });
    const auto byY =
        std::minmax_element(points.begin(), points.end(), [](Point a, Point b) { return a.y < b.y; });
    // The size is the difference of the truncated edges: x from 1.9 to 4.2 gives left 1 and width
    // 3.
    const double left = toInt32(byX.first->x), right = toInt32(byX.second->x);
    const double top = toInt32(byY.first->y), bottom = toInt32(byY.second->y);
    return {left, top, right - left, bottom - top};
}

bool _insidePolygon(std::span<const Point> corners, Point p) {
    bool inside = false;
    Point last = corners[0];
    for (size_t i = 1; i <= corners.size(); ++i) {
        const Point next = corners[i % corners.size()];
        // Counts the edges that a ray from p towards greater x crosses; an odd number means
        // inside. The lower y is excluded and the upper included, so a corner shared by two edges
        // that continue in the same y direction is counted once.
        if (p.y > std::min(last.y, next.y) && p.y <= std::max(last.y, next.y) &&
            p.x <= std::max(last.x, next.x) && last.y != next.y) {
            const double crossing = (p.y - last.y) * (next.x - last.x) / (next.y - last.y) + last.x;
            if (last.x == next.x || p.x <= crossing) inside = !inside;
        }
        last = next;
    }
    return inside;
}

// Two convex shapes are apart if the direction of some edge separates them. Opposite edges of a
// rectangle are parallel, so two adjacent edges of each are enough, which is why the corners must
// be in order.
bool _rectangleRectangleCollision(const std::array<Point, 4>& one, const std::array<Point, 4>& other) {
    return overlapOnAxis(one[0], one[1], other) && overlapOnAxis(one[1], one[2], other) &&
           overlapOnAxis(other[0], other[1], one) && overlapOnAxis(other[1], other[2], one);
}

PseudoPolygon::PseudoPolygon(Point position, std::vector<Point> points)
    : m_position(position), m_points(std::move(points)) {
    // Checks the member, because `points` has already been moved from.
    if (m_points.size() < 3) throw ArgumentError("pocet bodov je mensi ako 3");
    updateLines();
}

void PseudoPolygon::_setPosition(int x, int y) {
    m_position = {static_cast<double>(x), static_cast<double>(y)};
    updateLines();
}

// Must run after each change of the position or the corners. It rebuilds from the relative
// corners, so repeated moves don't add up rounding errors.
void PseudoPolygon::updateLines() {
    const auto moved = [this](Point p) { return Point{p.x + m_position.x, p.y + m_position.y}; };
    m_lines.clear();
    for (size_t i = 0; i < m_points.size(); ++i)
        m_lines.push_back({moved(m_points[i]), moved(m_points[(i + 1) % m_points.size()])});
    // Only the relative box is truncated; a fraction in the position is kept.
    m_rectangle = _getRectangleFromPoints(m_points);
    m_rectangle.x += m_position.x;
    m_rectangle.y += m_position.y;
}

}  // namespace qor
