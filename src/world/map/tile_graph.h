#pragma once

#include <cstdint>
#include <vector>

#include "base/point.h"

namespace qor {

// The grid for ground units, with an A* search for the shortest path. Every peer must find the same path, so
// the costs and the order of equal tiles must never change.
class TileGraph {
public:
    TileGraph(int width, int height);

    bool contains(GridPoint cell) const;
    GridPoint nearestInside(GridPoint cell) const;
    int _getTileIndex(GridPoint cell) const { return cell._x * m_height + cell._y; }

    bool _isWalkable(GridPoint cell) const { return m_tiles[_getTileIndex(cell)].walkable; }
    void _setWalkable(GridPoint cell, bool walkable);

    // Writes the cells from the start to the goal into `path`, both included. If the goal can't be reached,
    // the path leads to the nearest tile that can.
    void _getPath(GridPoint start, GridPoint goal, std::vector<GridPoint>& path);

private:
    struct Tile {
        double cost;  // of the path from the start
        int parent;
        uint32_t openedBy;  // the last search that put the tile into a bucket
        uint32_t closedBy;
        int nextInBucket;    // next tile of the same bucket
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
    std::vector<double> m_distances;  // by the difference in columns and in rows
    int m_neighbourOffsets[8];        // differences of tile indices, by direction
    uint32_t m_searchId = 0;

    // A bucket queue of the open tiles, with a bucket for each estimated total cost, rounded down. Within a
    // bucket, the tile that was added first comes first.
    struct Bucket {
        int first = -1;
        int last = -1;
    };
    std::vector<Bucket> m_buckets;
    size_t m_cheapestBucket = 0;
    std::vector<int> m_closed;  // tiles whose neighbours have been searched, in this order
};

}  // namespace qor
