#pragma once

#include <array>
#include <optional>
#include <span>
#include <vector>

#include "base/point.h"

namespace qor {

// Distances in whole pixels (cut), and exact ones.
int _getLenght(IntPoint a, IntPoint b);
double _countDistance(IntPoint a, IntPoint b);
double _getDistanceByPoint(Point a, Point b);

// The unit vector from one point to another; (0, 1) between equal points.
Point _getVectorFromPoint(Point from, Point to);

inline IntPoint _getIntPointFromPoint(Point p) { return {toInt32(p.x), toInt32(p.y)}; }
inline Point _getPointFromIntPoint(IntPoint p) {
    return {static_cast<double>(p._x), static_cast<double>(p._y)};
}

struct Line {
    Point a;
    Point b;
};

// Where two lines meet, if they do; as segments, touching ends meet too.
std::optional<Point> _lineLineColistion(const Line& one, const Line& other, bool segments);

// Whole pixels from a point to a segment. Beyond its ends: none, or the distance to the nearer end.
std::optional<int> _getDistancePointToLine(IntPoint a, IntPoint b, IntPoint point, bool toEnds = false);

struct Circle {
    Point centre;
    int radius;
};

// How a segment passes a circle. One that lies wholly inside has neither point.
struct CircleCollionInfo {
    bool _inside = false;
    std::optional<Point> _enter;
    std::optional<Point> _exit;
    bool _intersects() const { return _enter || _exit; }
    bool _tangent() const { return _enter && _exit && *_enter == *_exit; }
};
CircleCollionInfo _lineIntersectCircleWithInfo(const Circle& circle, const Line& line);
bool _lineCircleCollsion(const Circle& circle, const Line& line);  // in whole pixels, touching included

struct Rectangle {
    double x = 0, y = 0, width = 0, height = 0;
    bool operator==(const Rectangle&) const = default;
    std::array<Point, 4> corners() const;  // clockwise from the top left
};

// The bounds of at least one point, cut to whole pixels.
Rectangle _getRectangleFromPoints(std::span<const Point> points);
bool _insidePolygon(std::span<const Point> corners, Point point);
// Two quadrilaterals, their corners in order; touching ones collide.
bool _rectangleRectangleCollision(const std::array<Point, 4>& one, const std::array<Point, 4>& other);

// An obstacle's outline: a position and at least three points relative to it.
class PseudoPolygon {
public:
    PseudoPolygon(Point position, std::vector<Point> points);

    void _setPosition(int x, int y);
    Point _getPosition() const { return m_position; }
    const std::vector<Point>& _getPseudoPolygonalDefinition() const { return m_points; }

    const std::vector<Line>& _getAllLines() const { return m_lines; }
    const Rectangle& _getRectangle() const { return m_rectangle; }

private:
    void derive();

    Point m_position;
    std::vector<Point> m_points;
    std::vector<Line> m_lines;  // the last one closes the outline
    Rectangle m_rectangle;
};

}  // namespace qor
