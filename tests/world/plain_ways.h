/*
 * Finds the cells a unit walks through on a grid with blocked tiles and polygons. answer() draws a
 * straight line between both ends and returns just these if nothing touches it; otherwise the
 * first and last contact move the ends inwards, and a search over the tiles joins them. change()
 * has to be told of each tile that is filled or freed, since tiles keep lists of their neighbours
 * and finished ways are reused until something changes near them.
 */
#pragma once

#include <algorithm>
#include <cmath>

#include "base/config.h"
#include "base/geometry.h"

namespace qor {

// What the quick search of ways must find, written for reading alone: lists in place of lines, bits and
// stamps, and everything worked out anew each time.
class PlainWays {
public:
    using Way = std::vector<GridPoint>;

    PlainWays(int width, int height, std::vector<PseudoPolygon> obstacles)
        : m_width(width), m_height(height), m_obstacles(std::move(obstacles)), m_tiles(width * height) {
        // cellOf() works out the place of a tile from its address, so m_tiles must have its full
        // size by now and keep it.
        for (Tile& tile : m_tiles) tile.neighbours = neighboursOf(cellOf(tile));
    }

    // A blocked tile's own list may grow old: a search that starts there takes it as it is.
    void change(GridPoint cell, bool walkable) {
        // Forgets ways through the cell or the eight around it. After a change at (5,5), a way
        // through (6,6) goes, but one that comes no nearer than (7,5) stays, even if a freed tile
        // now allows a shorter one.
        std::erase_if(m_known, [&](const Known& known) {
            return std::any_of(known.way.begin(), known.way.end(), [&](GridPoint p) {
                return std::abs(p._x - cell._x) <= 1 && std::abs(p._y - cell._y) <= 1;
            });
        });
        at(cell).walkable = walkable;
        at(cell).neighbours = neighboursOf(cell);
        // A free diagonal tile that is missing from this list has a blocked tile beside the step,
        // so it doesn't list this cell either.
        for (const GridPoint next : at(cell).neighbours) at(next).neighbours = neighboursOf(next);
    }

    // Over the tiles alone. Ends at the goal, or at the tile nearest to it that was reached.
    Way search(GridPoint start, GridPoint goal) {
        // Costs and parents needn't be cleared, as they are written when a tile is opened, before
        // they are read.
        for (Tile& tile : m_tiles) tile.open = tile.closed = false;
        struct Open {
            GridPoint cell;
            int key;
        };
        std::vector<Open> open{{start, 0}};  // dearest first; the last is taken
        Way closed;
        at(start).cost = 0;
        while (!open.empty()) {
            const GridPoint cell = open.back().cell;
            open.pop_back();
            if (cell == goal) return wayFrom(start, goal);
            at(cell).closed = true;
            closed.push_back(cell);
            const Way& neighbours = at(cell).neighbours;
            // Backwards, because the tile opened first is taken first among equal keys. So
            // diagonal steps win ties against straight ones from the same cell.
            for (auto next = neighbours.rbegin(); next != neighbours.rend(); ++next) {
                Tile& tile = at(*next);
                if (tile.closed) continue;
                const double cost = add(at(cell).cost, cell, *next);
                if (tile.open && cost >= tile.cost) continue;
                tile.cost = cost;
                tile.parent = cell;
                if (tile.open) continue;  // it keeps its place
                tile.open = true;
                // Rounding down makes ties: from (0,0) to (3,1), the steps to (1,1) and (1,0) both
                // come to 3.41 and get the key 3.
                const int key = static_cast<int>(cost + add(0, *next, goal));
                auto place = open.end();
                while (place != open.begin() && (place - 1)->key <= key) --place;
                open.insert(place, {*next, key});
            }
        }
        GridPoint nearest = closed.front();
        // The goal is blocked or cut off. Among equally near tiles, the one closed first wins.
        for (const GridPoint cell : closed)
            if (add(0, cell, goal) < add(0, nearest, goal)) nearest = cell;
        return wayFrom(start, nearest);
    }

    // What a unit is answered. The obstacles on the straight line cut the search short at both ends, and ways
    // that led to their goal are kept.
    Way answer(GridPoint from, GridPoint to) {
        const IntPoint a = centre(from), b = centre(to);
        const std::vector<Point> contacts = contactsOn({_getPointFromIntPoint(a), _getPointFromIntPoint(b)});
        if (contacts.empty()) return {from, to};
        const GridPoint start = moved(from, contacts.front()), goal = moved(to, contacts.back());

        Way way;
        // Looked up by the moved ends, so units from different cells can share a way.
        const auto known = std::find_if(m_known.begin(), m_known.end(),
                                        [&](const Known& k) { return k.start == start && k.goal == goal; });
        if (known != m_known.end()) {
            way = known->way;
        } else {
            way = search(start, goal);
            if (way.back() == goal) m_known.push_back({start, goal, way});
        }
        // The true ends are put back, this one even if the search stopped short of the moved goal.
        if (goal != to) way.push_back(to);
        if (start != from) way.insert(way.begin(), from);
        return way;
    }

private:
    static constexpr int TILE = MapConfig::TILE_WIDTH;

    struct Tile {
        bool walkable = true;
        Way neighbours;
        bool open = false, closed = false;
        double cost = 0;
        GridPoint parent;
    };
    struct Known {
        GridPoint start, goal;
        Way way;
    };

    Tile& at(GridPoint cell) { return m_tiles[cell._y * m_width + cell._x]; }
    GridPoint cellOf(const Tile& tile) const {
        const int index = static_cast<int>(&tile - m_tiles.data());
        return {index % m_width, index / m_width};
    }
    bool isFree(int x, int y) {
        return x >= 0 && y >= 0 && x < m_width && y < m_height && at({x, y}).walkable;
    }
    // The order of the list decides ties in search(). Diagonal steps need both tiles beside them
    // free, so that ways don't cut corners.
    Way neighboursOf(GridPoint cell) {
        const auto [x, y] = cell;
        Way found;
        for (const auto [dx, dy] : {GridPoint{-1, 0}, {0, -1}, {1, 0}, {0, 1}})
            if (isFree(x + dx, y + dy)) found.push_back({x + dx, y + dy});
        for (const auto [dx, dy] : {GridPoint{-1, -1}, {1, -1}, {-1, 1}, {1, 1}})
            if (isFree(x + dx, y + dy) && isFree(x + dx, y) && isFree(x, y + dy))
                found.push_back({x + dx, y + dy});
        return found;
    }
    // Adds 1 for each straight step and 1.41 for each diagonal one, as if nothing were in the way:
    // 3 across and 1 down cost 1.41 + 4 - 2 = 3.41. Summing in another order could round
    // differently and change which way wins.
    static double add(double cost, GridPoint from, GridPoint to) {
        const double dx = std::abs(from._x - to._x), dy = std::abs(from._y - to._y);
        const double diagonal = std::min(dx, dy);
        return ((cost + 1.41 * diagonal) + (dx + dy)) - 2 * diagonal;
    }
    // The end must have been reached by the latest search, as older parents may not lead to the
    // start.
    Way wayFrom(GridPoint start, GridPoint end) {
        Way way{end};
        while (way.back() != start) way.push_back(at(way.back()).parent);
        std::reverse(way.begin(), way.end());
        return way;
    }

    // With tiles of 35 pixels, the centre of cell (29,5) is (1033,193).
    static IntPoint centre(GridPoint cell) { return {cell._x * TILE + 18, cell._y * TILE + 18}; }
    std::vector<Point> contactsOn(const Line& line) {
        const Point ends[] = {line.a, line.b};
        std::vector<Point> contacts;
        for (const PseudoPolygon& polygon : m_obstacles)
            if (_rectangleRectangleCollision(polygon._getRectangle().corners(),
                                             _getRectangleFromPoints(ends).corners()))
                for (const Line& edge : polygon._getAllLines())
                    if (const auto contact = _lineLineColistion(line, edge, true))
                        contacts.push_back(*contact);
        // Blocked tiles count as circles with a radius of 24 pixels. A line along the next row
        // passes 35 pixels away and doesn't touch them.
        for (const Tile& tile : m_tiles) {
            if (tile.walkable) continue;
            const auto info =
                _lineIntersectCircleWithInfo({_getPointFromIntPoint(centre(cellOf(tile))), 24}, line);
            if (info._enter) contacts.push_back(*info._enter);
            if (info._exit) contacts.push_back(*info._exit);
        }
        // Compares whole pixels: contacts at 52.1 and 52.9 are equal and stay in the order they
        // were found, polygons before tiles.
        std::stable_sort(contacts.begin(), contacts.end(), [&](Point p, Point q) {
            return static_cast<int>(_getDistanceByPoint(line.a, p)) <
                   static_cast<int>(_getDistanceByPoint(line.a, q));
        });
        return contacts;
    }
    // Halfway to the contact, unless that is in the cell itself or right beside it.
    static GridPoint moved(GridPoint end, Point contact) {
        // From cell (0,0), a contact 140 pixels to the right gives x = 18 + 70 = 88 and cell 2,
        // which is 70 pixels away and is taken. A contact at 70 pixels gives cell 1, only 35 away
        // and below the limit of 45, so the end stays.
        const IntPoint from = centre(end);
        const double x = from._x + 0.5 * (contact.x - from._x), y = from._y + 0.5 * (contact.y - from._y);
        const GridPoint cell{static_cast<int>(x) / TILE, static_cast<int>(y) / TILE};
        return _getLenght(centre(cell), from) < TILE + 10 ? end : cell;
    }

    int m_width;
    int m_height;
    std::vector<PseudoPolygon> m_obstacles;
    std::vector<Tile> m_tiles;  // row by row
    // Holds one way at most for each pair of ends, since answer() adds only those it hasn't found
    // here.
    std::vector<Known> m_known;
};

}  // namespace qor
