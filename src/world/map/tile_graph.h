#pragma once

#include <cstdint>
#include <vector>

#include "base/point.h"

namespace qor {

// The grid as ground units see it, and the search for the shortest way over it. Every peer must find the same
// cells, so costs, order of neighbours and order of equal tiles are fixed to the last bit.
class TileGraph {
public:
    TileGraph(int width, int height);

    bool contains(GridPoint cell) const;
    GridPoint nearestInside(GridPoint cell) const;
    int _getTileIndex(GridPoint cell) const { return cell._x * m_height + cell._y; }

    bool _isWalkable(GridPoint cell) const { return m_tiles[_getTileIndex(cell)].walkable; }
    void _setWalkable(GridPoint cell, bool walkable);

    // From the start to the goal, both included, or to the tile nearest to the goal that can be reached.
    void _getPath(GridPoint start, GridPoint goal, std::vector<GridPoint>& way);

private:
    struct Tile {
        double cost;  // from the start of the search
        int parent;
        uint32_t opened;  // the last search that reached, and that left the tile
        uint32_t closed;
        int next;            // in the waiting line of its key
        uint8_t neighbours;  // a bit for each direction in which a step is possible
        bool walkable;
    };

    GridPoint cellOf(int index) const { return {index / m_height, index % m_height}; }
    double distance(int a, int b) const;
    uint8_t findNeighbours(int index) const;
    void open(int tile, double estimate);
    int takeCheapest();
    void expand(int tile, int goal);

    int m_width;
    int m_height;
    std::vector<Tile> m_tiles;
    std::vector<double> m_distances;  // by columns and rows apart
    int m_steps[8];                   // index differences of the eight directions
    uint32_t m_search = 0;

    // Open tiles wait in lines, one for each whole cost: the cheapest line comes first, and in it whoever
    // came first.
    struct Line {
        int first = -1;
        int last = -1;
    };
    std::vector<Line> m_lines;
    size_t m_cheapest = 0;
    std::vector<int> m_closed;  // in the order of closing
};

}  // namespace qor
