#pragma once

#include <cstdint>
#include <vector>

#include "base/point.h"

namespace qor {

// An A* search for ground units. Every peer must find the same path, so the costs and the order of tiles with
// equal costs must never change.
class TileGraph {
public:
    TileGraph(int width, int height);

    bool contains(GridPoint cell) const;
    GridPoint nearestInside(GridPoint cell) const;
    int _getTileIndex(GridPoint cell) const { return cell._x * m_height + cell._y; }

    bool _isWalkable(GridPoint cell) const { return m_tiles[_getTileIndex(cell)].walkable; }
    void _setWalkable(GridPoint cell, bool walkable);

    // Fills `path`, including the start and the goal. If the goal can't be reached, the path leads to the
    // nearest tile that can.
    void _getPath(GridPoint start, GridPoint goal, std::vector<GridPoint>& path);

private:
    struct Tile {
        double cost;  // of the path from the start
        int parent;
        uint32_t openedBy;  // id of the last search that put the tile into a bucket
        uint32_t closedBy;
        int nextInBucket;    // tile index
        uint8_t neighbours;  // one bit for each direction in which a unit can step
        bool walkable;
    };

    GridPoint cellOf(int index) const { return {index / m_height, index % m_height}; }
    double distance(int a, int b) const;
    uint8_t findNeighbours(int index) const;
    void open(int tile, double estimatedCost);
    int takeCheapest();
    void expand(int tile, int goal);

    int m_width;
    int m_height;
    std::vector<Tile> m_tiles;
    // Distances between tiles. The index is difference in columns * m_height + difference in rows.
    std::vector<double> m_distances;
    int m_neighbourOffsets[8];  // for each direction: what to add to a tile's index
    uint32_t m_searchId = 0;

    // A bucket queue of the open tiles, by their estimated total cost, rounded down. Each bucket is first in,
    // first out.
    struct Bucket {
        int first = -1;
        int last = -1;
    };
    std::vector<Bucket> m_buckets;
    size_t m_cheapestBucket = 0;
    std::vector<int> m_closed;  // in the order of the search
};

}  // namespace qor
