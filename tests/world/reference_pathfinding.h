#pragma once

#include <algorithm>
#include <cmath>

#include "base/config.h"
#include "base/geometry.h"

namespace qor {

// A simple and slow implementation of the game's pathfinding. Tests compare the fast one with it.
class ReferencePathfinding {
public:
    using Path = std::vector<GridPoint>;

    ReferencePathfinding(int width, int height, std::vector<PseudoPolygon> obstacles)
        : m_width(width), m_height(height), m_obstacles(std::move(obstacles)), m_tiles(width * height) {
        for (Tile& tile : m_tiles) tile.neighbours = neighboursOf(cellOf(tile));
    }

    // The stored neighbours of a blocked tile may become outdated. A search that starts on it uses them
    // anyway.
    void setWalkable(GridPoint cell, bool walkable) {
        std::erase_if(m_cache, [&](const CachedPath& cached) {
            return std::any_of(cached.path.begin(), cached.path.end(), [&](GridPoint p) {
                return std::abs(p._x - cell._x) <= 1 && std::abs(p._y - cell._y) <= 1;
            });
        });
        at(cell).walkable = walkable;
        at(cell).neighbours = neighboursOf(cell);
        for (const GridPoint next : at(cell).neighbours) at(next).neighbours = neighboursOf(next);
    }

    // Finds the shortest path over the tiles with A*. It leads to the goal, or to the nearest tile that can
    // be reached.
    Path findPathOnTiles(GridPoint start, GridPoint goal) {
        for (Tile& tile : m_tiles) tile.open = tile.closed = false;
        struct Open {
            GridPoint cell;
            int key;
        };
        std::vector<Open> open{{start, 0}};  // sorted by descending cost; the last one is visited next
        Path closed;
        at(start).cost = 0;
        while (!open.empty()) {
            const GridPoint cell = open.back().cell;
            open.pop_back();
            if (cell == goal) return pathFrom(start, goal);
            at(cell).closed = true;
            closed.push_back(cell);
            const Path& neighbours = at(cell).neighbours;
            for (auto next = neighbours.rbegin(); next != neighbours.rend(); ++next) {
                Tile& tile = at(*next);
                if (tile.closed) continue;
                const double cost = add(at(cell).cost, cell, *next);
                if (tile.open && cost >= tile.cost) continue;
                tile.cost = cost;
                tile.parent = cell;
                if (tile.open) continue;  // the tile keeps its place in the list of open tiles
                tile.open = true;
                const int key = static_cast<int>(cost + add(0, *next, goal));
                auto place = open.end();
                while (place != open.begin() && (place - 1)->key <= key) --place;
                open.insert(place, {*next, key});
            }
        }
        GridPoint nearest = closed.front();
        for (const GridPoint cell : closed)
            if (add(0, cell, goal) < add(0, nearest, goal)) nearest = cell;
        return pathFrom(start, nearest);
    }

    // Finds the path that a unit gets. Only the part between the first and last obstacle on the straight line
    // is searched, and paths that reach their goal are cached.
    Path findPath(GridPoint from, GridPoint to) {
        const IntPoint a = centre(from), b = centre(to);
        const std::vector<Point> intersections =
            intersectionsWith({_getPointFromIntPoint(a), _getPointFromIntPoint(b)});
        if (intersections.empty()) return {from, to};
        const GridPoint start = movedCell(from, intersections.front()),
                        goal = movedCell(to, intersections.back());

        Path path;
        const auto cached = std::find_if(m_cache.begin(), m_cache.end(), [&](const CachedPath& k) {
            return k.start == start && k.goal == goal;
        });
        if (cached != m_cache.end()) {
            path = cached->path;
        } else {
            path = findPathOnTiles(start, goal);
            if (path.back() == goal) m_cache.push_back({start, goal, path});
        }
        if (goal != to) path.push_back(to);
        if (start != from) path.insert(path.begin(), from);
        return path;
    }

private:
    static constexpr int TILE = MapConfig::TILE_WIDTH;

    struct Tile {
        bool walkable = true;
        Path neighbours;
        bool open = false, closed = false;
        double cost = 0;
        GridPoint parent;
    };
    struct CachedPath {
        GridPoint start, goal;
        Path path;
    };

    Tile& at(GridPoint cell) { return m_tiles[cell._y * m_width + cell._x]; }
    GridPoint cellOf(const Tile& tile) const {
        const int index = static_cast<int>(&tile - m_tiles.data());
        return {index % m_width, index / m_width};
    }
    bool isFree(int x, int y) {
        return x >= 0 && y >= 0 && x < m_width && y < m_height && at({x, y}).walkable;
    }
    Path neighboursOf(GridPoint cell) {
        const auto [x, y] = cell;
        Path found;
        for (const auto [dx, dy] : {GridPoint{-1, 0}, {0, -1}, {1, 0}, {0, 1}})
            if (isFree(x + dx, y + dy)) found.push_back({x + dx, y + dy});
        for (const auto [dx, dy] : {GridPoint{-1, -1}, {1, -1}, {-1, 1}, {1, 1}})
            if (isFree(x + dx, y + dy) && isFree(x + dx, y) && isFree(x, y + dy))
                found.push_back({x + dx, y + dy});
        return found;
    }
    static double add(double cost, GridPoint from, GridPoint to) {
        const double dx = std::abs(from._x - to._x), dy = std::abs(from._y - to._y);
        const double diagonal = std::min(dx, dy);
        return ((cost + 1.41 * diagonal) + (dx + dy)) - 2 * diagonal;
    }
    Path pathFrom(GridPoint start, GridPoint end) {
        Path path{end};
        while (path.back() != start) path.push_back(at(path.back()).parent);
        std::reverse(path.begin(), path.end());
        return path;
    }

    static IntPoint centre(GridPoint cell) { return {cell._x * TILE + 18, cell._y * TILE + 18}; }
    std::vector<Point> intersectionsWith(const Line& line) {
        const Point ends[] = {line.a, line.b};
        std::vector<Point> intersections;
        for (const PseudoPolygon& polygon : m_obstacles)
            if (_rectangleRectangleCollision(polygon._getRectangle().corners(),
                                             _getRectangleFromPoints(ends).corners()))
                for (const Line& edge : polygon._getAllLines())
                    if (const auto intersection = _lineLineColistion(line, edge, true))
                        intersections.push_back(*intersection);
        for (const Tile& tile : m_tiles) {
            if (tile.walkable) continue;
            const auto info =
                _lineIntersectCircleWithInfo({_getPointFromIntPoint(centre(cellOf(tile))), 24}, line);
            if (info._enter) intersections.push_back(*info._enter);
            if (info._exit) intersections.push_back(*info._exit);
        }
        std::stable_sort(intersections.begin(), intersections.end(), [&](Point p, Point q) {
            return static_cast<int>(_getDistanceByPoint(line.a, p)) <
                   static_cast<int>(_getDistanceByPoint(line.a, q));
        });
        return intersections;
    }
    // Returns the cell halfway between a path's end and the point where the straight line meets an obstacle,
    // or the end itself if that cell is too close to it.
    static GridPoint movedCell(GridPoint end, Point intersection) {
        const IntPoint from = centre(end);
        const double x = from._x + 0.5 * (intersection.x - from._x),
                     y = from._y + 0.5 * (intersection.y - from._y);
        const GridPoint cell{static_cast<int>(x) / TILE, static_cast<int>(y) / TILE};
        return _getLenght(centre(cell), from) < TILE + 10 ? end : cell;
    }

    int m_width;
    int m_height;
    std::vector<PseudoPolygon> m_obstacles;
    std::vector<Tile> m_tiles;  // row by row
    std::vector<CachedPath> m_cache;
};

}  // namespace qor
