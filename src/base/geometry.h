#pragma once

#include <array>
#include <optional>
#include <span>
#include <vector>

#include "base/point.h"

namespace qor {

// `_getLenght` rounds the distance down.
int _getLenght(IntPoint a, IntPoint b);
double _countDistance(IntPoint a, IntPoint b);
double _getDistanceByPoint(Point a, Point b);

// Returns the unit vector from `from` to `to`, or (0, 1) if the points are equal.
Point _getVectorFromPoint(Point from, Point to);

inline IntPoint _getIntPointFromPoint(Point p) { return {toInt32(p.x), toInt32(p.y)}; }
inline Point _getPointFromIntPoint(IntPoint p) {
    return {static_cast<double>(p._x), static_cast<double>(p._y)};
}

struct Line {
    Point a;
    Point b;
};

// Returns the intersection of two lines or, if `segments` is set, of two line segments. Segments also
// intersect if they only touch.
std::optional<Point> _lineLineColistion(const Line& one, const Line& other, bool segments);

// Returns the distance from `point` to the segment from `a` to `b`, in whole pixels. If the nearest point of
// the line lies outside the segment, returns the distance to the nearer end if `toEnds` is set, else nothing.
std::optional<int> _getDistancePointToLine(IntPoint a, IntPoint b, IntPoint point, bool toEnds = false);

struct Circle {
    Point centre;
    int radius;
};

struct CircleCollionInfo {
    bool _inside = false;         // the whole segment lies inside the circle
    std::optional<Point> _enter;  // where the segment enters the circle
    std::optional<Point> _exit;   // where the segment leaves the circle
    bool _intersects() const { return _enter || _exit; }
    bool _tangent() const { return _enter && _exit && *_enter == *_exit; }
};
CircleCollionInfo _lineIntersectCircleWithInfo(const Circle& circle, const Line& line);
// Returns whether a segment crosses or touches a circle. Coordinates are truncated to whole pixels first.
bool _lineCircleCollsion(const Circle& circle, const Line& line);

struct Rectangle {
    double x = 0, y = 0, width = 0, height = 0;
    bool operator==(const Rectangle&) const = default;
    std::array<Point, 4> corners() const;  // clockwise from the top left
};

// Returns the bounding box of `points`, truncated to whole pixels. `points` must not be empty.
Rectangle _getRectangleFromPoints(std::span<const Point> points);
bool _insidePolygon(std::span<const Point> corners, Point point);
// Returns whether two rectangles, which may be rotated, overlap or touch. Each array contains the corners of
// a rectangle, in order around it.
bool _rectangleRectangleCollision(const std::array<Point, 4>& one, const std::array<Point, 4>& other);

// The outline of an obstacle: a position, and at least three corners relative to it.
class PseudoPolygon {
public:
    PseudoPolygon(Point position, std::vector<Point> points);

    void _setPosition(int x, int y);
    Point _getPosition() const { return m_position; }
    const std::vector<Point>& _getPseudoPolygonalDefinition() const { return m_points; }

    const std::vector<Line>& _getAllLines() const { return m_lines; }
    const Rectangle& _getRectangle() const { return m_rectangle; }

private:
    void updateLines();

    Point m_position;
    std::vector<Point> m_points;
    std::vector<Line> m_lines;  // edges, in pixels of the battlefield
    Rectangle m_rectangle;      // bounding box, in pixels of the battlefield
};

}  // namespace qor
