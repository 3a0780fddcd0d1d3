/*
 * Tests the straight line between two cells against polygons and blocked tiles, and narrows a path
 * search to the part around them. _changeWalkable keeps the blocked tiles in two parallel vectors.
 * A query passes one Intersections object through both kinds of obstacles, which keeps just the
 * nearest and the farthest hit. Without a hit no search is needed; otherwise both ends move
 * halfway towards these hits.
 */
#include "world/map/line_of_sight.h"

#include <algorithm>

#include "base/config.h"

namespace qor {
namespace {

constexpr int TILE = MapConfig::TILE_WIDTH;
constexpr int BLOCKED_TILE_RADIUS = 24;  // pixels; a blocked tile is treated as a circle
// The start and goal of a search are moved by at least this many pixels, or not at all.
constexpr int MIN_SHIFT = TILE + 10;

Point midpoint(Point p, Point q) {
    return p == q ? p : Point{p.x + 0.5 * (q.x - p.x), p.y + 0.5 * (q.y - p.y)};
}

std::optional<GridPoint> movedCell(Point target, IntPoint original) {
    const IntPoint pixel = _getIntPointFromPoint(target);
    // A directly adjacent cell is TILE pixels away, which is less than MIN_SHIFT, so such a small
    // move is dropped and the original end stays.
    if (_getLenght(_screenCenterScreen(pixel, TILE), original) < MIN_SHIFT) return {};
    return _screenToGrid(pixel, TILE);
}

}  // namespace

// The points where a line crosses obstacles: the nearest to `start`, and the farthest from it.
struct GeometricPathfinding::Intersections {
    Point start;
    Point nearest, farthest;
    // -1 means that there is no hit yet; real lengths are 0 or more.
    int nearestLength = -1, farthestLength = -1;

    void add(Point intersection) {
        const int length = toInt32(_getDistanceByPoint(start, intersection));
        if (nearestLength < 0 || length < nearestLength) {
            nearest = intersection;
            nearestLength = length;
        }
        // The first hit becomes both nearest and farthest. Lengths of 50, 20 and 80 leave 20 as
        // nearest and 80 as farthest.
        if (length >= farthestLength) {
            farthest = intersection;
            farthestLength = length;
        }
    }
};

GeometricPathfinding::GeometricPathfinding(int width, int height, std::vector<PseudoPolygon> obstacles)
    : m_width(width), m_obstacles(std::move(obstacles)) {
    m_blockedTiles.reserve(static_cast<size_t>(width) * height);
    m_blockedCentres.reserve(static_cast<size_t>(width) * height);
}

void GeometricPathfinding::_changeWalkable(GridPoint cell, bool walkable) {
    const int index = cell._y * m_width + cell._x;
    const auto place = std::lower_bound(m_blockedTiles.begin(), m_blockedTiles.end(), index);
    const bool blocked = place != m_blockedTiles.end() && *place == index;
    // Both vectors hold the same tile at the same offset, so each insertion or removal must be
    // done in both. The ascending order of the indexes is what makes the binary search work.
    const auto centre = m_blockedCentres.begin() + (place - m_blockedTiles.begin());
    if (walkable && blocked) {
        m_blockedCentres.erase(centre);
        m_blockedTiles.erase(place);
    } else if (!walkable && !blocked) {
        m_blockedCentres.insert(centre, _gridToScreenCenter(cell, TILE));
        m_blockedTiles.insert(place, index);
    }
}

void GeometricPathfinding::intersectPolygons(const Line& line, Intersections& intersections) const {
    const Point ends[] = {line.a, line.b};
    const auto bounds = _getRectangleFromPoints(ends).corners();
    for (const PseudoPolygon& polygon : m_obstacles) {
        // Comparing the bounding rectangles first avoids testing each edge of a polygon that the
        // line can't reach.
        if (!_rectangleRectangleCollision(polygon._getRectangle().corners(), bounds)) continue;
        for (const Line& edge : polygon._getAllLines())
            if (const auto intersection = _lineLineColistion(line, edge, true))
                intersections.add(*intersection);
    }
}

void GeometricPathfinding::intersectBlockedTiles(const Line& line, Intersections& intersections) const {
    // The box grows by the radius to keep circles that reach the line from outside it. A line from
    // x = 100 to 200 keeps centres from 76 to 224.
    const int left = toInt32(std::min(line.a.x, line.b.x)) - BLOCKED_TILE_RADIUS,
              right = toInt32(std::max(line.a.x, line.b.x)) + BLOCKED_TILE_RADIUS;
    const int top = toInt32(std::min(line.a.y, line.b.y)) - BLOCKED_TILE_RADIUS,
              bottom = toInt32(std::max(line.a.y, line.b.y)) + BLOCKED_TILE_RADIUS;
    for (const IntPoint centre : m_blockedCentres) {
        if (centre._x < left || centre._x > right || centre._y < top || centre._y > bottom) continue;
        const auto info =
            _lineIntersectCircleWithInfo({_getPointFromIntPoint(centre), BLOCKED_TILE_RADIUS}, line);
        // Either point can be missing, so each is added on its own.
        if (info._enter) intersections.add(*info._enter);
        if (info._exit) intersections.add(*info._exit);
    }
}

std::optional<GeometricPathfinding::Ends> GeometricPathfinding::_getGeometricPathOptimalizeForAstar(
    GridPoint start, GridPoint goal) const {
    const IntPoint from = _gridToScreenCenter(start, TILE), to = _gridToScreenCenter(goal, TILE);
    const Line line{_getPointFromIntPoint(from), _getPointFromIntPoint(to)};
    Intersections intersections{line.a, {}, {}, -1, -1};
    intersectPolygons(line, intersections);
    intersectBlockedTiles(line, intersections);
    if (intersections.nearestLength < 0) return {};
    // With a line from x = 0 to 1000 and hits at 400 and 600, the start aims at 200 and the goal
    // at 800. movedCell() then decides whether each move is large enough.
    return Ends{movedCell(midpoint(line.a, intersections.nearest), from),
                movedCell(midpoint(line.b, intersections.farthest), to)};
}

}  // namespace qor
