/*
 * Finds paths over a grid by expanding tiles in order of estimated total cost, until the goal is
 * taken or no open tile is left. _getPath() runs the loop: expand() prices the neighbours and
 * queues new ones through open(), takeCheapest() yields the next tile, and the parent links give
 * the path. The possible steps are computed ahead and kept up to date by _setWalkable(). The tiles
 * hold the state of the current search, so two searches on one graph can't overlap.
 */
#include "world/map/tile_graph.h"

#include <algorithm>
#include <cmath>

namespace qor {
namespace {

constexpr double DIAGONAL = 1.41;

// The order of these directions must never change: it decides which of several equally short paths is found.
constexpr struct {
    int x, y;
} DIRECTIONS[8] = {{-1, 0}, {0, -1}, {1, 0}, {0, 1}, {-1, -1}, {1, -1}, {-1, 1}, {1, 1}};

}  // namespace

TileGraph::TileGraph(int width, int height) : m_width(width), m_height(height) {
    m_tiles.assign(static_cast<size_t>(width) * height, {0, -1, 0, 0, -1, 0, true});
    for (size_t i = 0; i < m_tiles.size(); ++i) m_tiles[i].neighbours = findNeighbours(static_cast<int>(i));
    for (int i = 0; i < 8; ++i) m_neighbourOffsets[i] = DIRECTIONS[i].x * height + DIRECTIONS[i].y;
    for (double dx = 0; dx < width; ++dx)
        for (double dy = 0; dy < height; ++dy) {
            const double shorter = std::min(dx, dy);
            // The shorter side is walked diagonally, the rest straight: 3 columns and 1 row give
            // 1.41 + 4 - 2 = 3.41, one diagonal and two straight steps.
            m_distances.push_back((DIAGONAL * shorter + (dx + dy)) - 2 * shorter);
        }
    m_buckets.resize(width + height);
}

bool TileGraph::contains(GridPoint cell) const {
    return cell._x >= 0 && cell._x < m_width && cell._y >= 0 && cell._y < m_height;
}

GridPoint TileGraph::nearestInside(GridPoint cell) const {
    return {std::clamp(cell._x, 0, m_width - 1), std::clamp(cell._y, 0, m_height - 1)};
}

double TileGraph::distance(int a, int b) const {
    const GridPoint from = cellOf(a), to = cellOf(b);
    return m_distances[std::abs(from._x - to._x) * m_height + std::abs(from._y - to._y)];
}

uint8_t TileGraph::findNeighbours(int index) const {
    const GridPoint cell = cellOf(index);
    const auto isFree = [&](int dx, int dy) {
        const GridPoint other{cell._x + dx, cell._y + dy};
        return contains(other) && _isWalkable(other);
    };
    uint8_t found = 0;
    for (int i = 0; i < 8; ++i) {
        const auto [dx, dy] = DIRECTIONS[i];
        // A diagonal step needs both cells beside it free, so that units don't cut corners: (-1,
        // -1) also needs (-1, 0) and (0, -1).
        if (isFree(dx, dy) && (i < 4 || (isFree(dx, 0) && isFree(0, dy)))) found |= 1 << i;
    }
    return found;
}

// Blocked tiles around this one keep their old `neighbours`, which only matter if a search starts there.
void TileGraph::_setWalkable(GridPoint cell, bool walkable) {
    const int index = _getTileIndex(cell);
    m_tiles[index].walkable = walkable;
    m_tiles[index].neighbours = findNeighbours(index);
    // Where a step is possible, so is the step back, so these bits name the free tiles whose own
    // bits can change.
    for (int i = 0; i < 8; ++i)
        if (m_tiles[index].neighbours & (1 << i))
            m_tiles[index + m_neighbourOffsets[i]].neighbours = findNeighbours(index + m_neighbourOffsets[i]);
}

void TileGraph::open(int tile, double estimatedCost) {
    // Costs of 7.0 and 7.9 share bucket 7 and are taken in the order in which they were opened.
    const size_t key = static_cast<size_t>(estimatedCost);
    if (key >= m_buckets.size()) m_buckets.resize(key + 1);
    m_tiles[tile].nextInBucket = -1;
    Bucket& bucket = m_buckets[key];
    if (bucket.first < 0)
        bucket.first = tile;
    else
        m_tiles[bucket.last].nextInBucket = tile;
    bucket.last = tile;
    m_cheapestBucket = std::min(m_cheapestBucket, key);
}

int TileGraph::takeCheapest() {
    while (m_cheapestBucket < m_buckets.size() && m_buckets[m_cheapestBucket].first < 0) ++m_cheapestBucket;
    if (m_cheapestBucket == m_buckets.size()) return -1;
    Bucket& bucket = m_buckets[m_cheapestBucket];
    const int tile = bucket.first;
    // Taking the last tile sets `first` to -1, which marks the bucket as empty. `last` is stale
    // then, but open() ignores it.
    bucket.first = m_tiles[tile].nextInBucket;
    return tile;
}

void TileGraph::expand(int tile, int goal) {
    const Tile& from = m_tiles[tile];
    for (int i = 7; i >= 0; --i) {
        if (!(from.neighbours & (1 << i))) continue;
        const int index = tile + m_neighbourOffsets[i];
        Tile& to = m_tiles[index];
        if (to.closedBy == m_searchId) continue;
        // Keep these terms as they are, so that the cost is rounded in the same way as m_distances.
        const double cost = i < 4 ? from.cost + 1 : ((from.cost + DIAGONAL) + 2) - 2;
        const bool isNew = to.openedBy != m_searchId;
        // On equal cost the parent found first stays.
        if (!isNew && cost >= to.cost) continue;
        to.parent = tile;
        to.cost = cost;
        if (isNew) {  // a tile stays in its bucket, even if its cost has dropped
            to.openedBy = m_searchId;
            open(index, cost + distance(index, goal));
        }
    }
}

void TileGraph::_getPath(GridPoint start, GridPoint goal, std::vector<GridPoint>& path) {
    const int startTile = _getTileIndex(start), goalTile = _getTileIndex(goal);
    // A new id outdates the marks of earlier searches without touching the tiles. The first id is
    // 1, as new tiles hold 0.
    ++m_searchId;
    m_closed.clear();
    // A search that reached its goal can leave open tiles behind.
    std::fill(m_buckets.begin(), m_buckets.end(), Bucket{});
    m_cheapestBucket = m_buckets.size();
    m_tiles[startTile].cost = 0;
    // Ends the walk back along the parents; one from an earlier search would lead on past the
    // start.
    m_tiles[startTile].parent = -1;

    int tile = startTile;
    while (tile >= 0 && tile != goalTile) {
        m_closed.push_back(tile);
        m_tiles[tile].closedBy = m_searchId;
        expand(tile, goalTile);
        tile = takeCheapest();
    }
    // The start has been closed by now, so the list isn't empty. Of equally near tiles, the one
    // closed first wins.
    if (tile < 0)
        tile = *std::min_element(m_closed.begin(), m_closed.end(),
                                 [&](int a, int b) { return distance(a, goalTile) < distance(b, goalTile); });

    path.clear();
    for (; tile >= 0; tile = m_tiles[tile].parent) path.push_back(cellOf(tile));
    std::reverse(path.begin(), path.end());
}

}  // namespace qor
