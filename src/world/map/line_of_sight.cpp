#include "world/map/line_of_sight.h"

#include <algorithm>

#include "base/config.h"

namespace qor {
namespace {

constexpr int TILE = MapConfig::TILE_WIDTH;
constexpr int RADIUS = 24;       // of the circle that stands for a blocked tile
constexpr int NEAR = TILE + 10;  // an end stays when its way point is so near

Point between(Point p, Point q) {
    return p == q ? p : Point{p.x + 0.5 * (q.x - p.x), p.y + 0.5 * (q.y - p.y)};
}

std::optional<GridPoint> movedEnd(Point wayPoint, IntPoint end) {
    const IntPoint pixel = _getIntPointFromPoint(wayPoint);
    if (_getLenght(_screenCenterScreen(pixel, TILE), end) < NEAR) return {};
    return _screenToGrid(pixel, TILE);
}

}  // namespace

// Only the first and the last contact matter, by whole pixels from the start: of equal ones the first and the
// last that were found.
struct GeometricPathfinding::Contacts {
    Point start;
    Point nearest, farthest;
    int nearestLength = -1, farthestLength = -1;

    void add(Point contact) {
        const int length = toInt32(_getDistanceByPoint(start, contact));
        if (nearestLength < 0 || length < nearestLength) {
            nearest = contact;
            nearestLength = length;
        }
        if (length >= farthestLength) {
            farthest = contact;
            farthestLength = length;
        }
    }
};

GeometricPathfinding::GeometricPathfinding(int width, int height, std::vector<PseudoPolygon> obstacles)
    : m_width(width), m_obstacles(std::move(obstacles)) {
    m_blocked.reserve(static_cast<size_t>(width) * height);
    m_centres.reserve(static_cast<size_t>(width) * height);
}

void GeometricPathfinding::_changeWalkable(GridPoint cell, bool walkable) {
    const int index = cell._y * m_width + cell._x;
    const auto place = std::lower_bound(m_blocked.begin(), m_blocked.end(), index);
    const bool blocked = place != m_blocked.end() && *place == index;
    const auto centre = m_centres.begin() + (place - m_blocked.begin());
    if (walkable && blocked) {
        m_centres.erase(centre);
        m_blocked.erase(place);
    } else if (!walkable && !blocked) {
        m_centres.insert(centre, _gridToScreenCenter(cell, TILE));
        m_blocked.insert(place, index);
    }
}

void GeometricPathfinding::meetPolygons(const Line& line, Contacts& contacts) const {
    const Point ends[] = {line.a, line.b};
    const auto bounds = _getRectangleFromPoints(ends).corners();
    for (const PseudoPolygon& polygon : m_obstacles) {
        if (!_rectangleRectangleCollision(polygon._getRectangle().corners(), bounds)) continue;
        for (const Line& edge : polygon._getAllLines())
            if (const auto contact = _lineLineColistion(line, edge, true)) contacts.add(*contact);
    }
}

void GeometricPathfinding::meetCircles(const Line& line, Contacts& contacts) const {
    // Circles beside the line's bounds can't touch it.
    const int left = toInt32(std::min(line.a.x, line.b.x)) - RADIUS,
              right = toInt32(std::max(line.a.x, line.b.x)) + RADIUS;
    const int top = toInt32(std::min(line.a.y, line.b.y)) - RADIUS,
              bottom = toInt32(std::max(line.a.y, line.b.y)) + RADIUS;
    for (const IntPoint centre : m_centres) {
        if (centre._x < left || centre._x > right || centre._y < top || centre._y > bottom) continue;
        const auto info = _lineIntersectCircleWithInfo({_getPointFromIntPoint(centre), RADIUS}, line);
        if (info._enter) contacts.add(*info._enter);
        if (info._exit) contacts.add(*info._exit);
    }
}

std::optional<GeometricPathfinding::Ends> GeometricPathfinding::_getGeometricPathOptimalizeForAstar(
    GridPoint start, GridPoint goal) const {
    const IntPoint from = _gridToScreenCenter(start, TILE), to = _gridToScreenCenter(goal, TILE);
    const Line line{_getPointFromIntPoint(from), _getPointFromIntPoint(to)};
    Contacts contacts{line.a, {}, {}, -1, -1};
    meetPolygons(line, contacts);
    meetCircles(line, contacts);
    if (contacts.nearestLength < 0) return {};
    return Ends{movedEnd(between(line.a, contacts.nearest), from),
                movedEnd(between(line.b, contacts.farthest), to)};
}

}  // namespace qor
