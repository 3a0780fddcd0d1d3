#include "world/map/tile_graph.h"

#include <algorithm>
#include <cmath>

namespace qor {
namespace {

constexpr double DIAGONAL = 1.41;

// In the order in which tiles list their neighbours; a search goes through it from the back. Diagonal steps
// need both tiles beside them free.
constexpr struct {
    int x, y;
} DIRECTIONS[8] = {{-1, 0}, {0, -1}, {1, 0}, {0, 1}, {-1, -1}, {1, -1}, {-1, 1}, {1, 1}};

}  // namespace

TileGraph::TileGraph(int width, int height) : m_width(width), m_height(height) {
    m_tiles.assign(static_cast<size_t>(width) * height, {0, -1, 0, 0, -1, 0, true});
    for (size_t i = 0; i < m_tiles.size(); ++i) m_tiles[i].neighbours = findNeighbours(static_cast<int>(i));
    for (int i = 0; i < 8; ++i) m_steps[i] = DIRECTIONS[i].x * height + DIRECTIONS[i].y;
    for (double dx = 0; dx < width; ++dx)
        for (double dy = 0; dy < height; ++dy) {
            const double shorter = std::min(dx, dy);
            m_distances.push_back((DIAGONAL * shorter + (dx + dy)) - 2 * shorter);
        }
    m_lines.resize(width + height);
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
        if (isFree(dx, dy) && (i < 4 || (isFree(dx, 0) && isFree(0, dy)))) found |= 1 << i;
    }
    return found;
}

// What a blocked tile knows of its neighbours may grow old: only a search that starts on it would ask.
void TileGraph::_setWalkable(GridPoint cell, bool walkable) {
    const int index = _getTileIndex(cell);
    m_tiles[index].walkable = walkable;
    m_tiles[index].neighbours = findNeighbours(index);
    for (int i = 0; i < 8; ++i)
        if (m_tiles[index].neighbours & (1 << i))
            m_tiles[index + m_steps[i]].neighbours = findNeighbours(index + m_steps[i]);
}

void TileGraph::open(int tile, double estimate) {
    const size_t key = static_cast<size_t>(estimate);
    if (key >= m_lines.size()) m_lines.resize(key + 1);
    m_tiles[tile].next = -1;
    Line& line = m_lines[key];
    if (line.first < 0)
        line.first = tile;
    else
        m_tiles[line.last].next = tile;
    line.last = tile;
    m_cheapest = std::min(m_cheapest, key);
}

int TileGraph::takeCheapest() {
    while (m_cheapest < m_lines.size() && m_lines[m_cheapest].first < 0) ++m_cheapest;
    if (m_cheapest == m_lines.size()) return -1;
    Line& line = m_lines[m_cheapest];
    const int tile = line.first;
    line.first = m_tiles[tile].next;
    return tile;
}

void TileGraph::expand(int tile, int goal) {
    const Tile& from = m_tiles[tile];
    for (int i = 7; i >= 0; --i) {
        if (!(from.neighbours & (1 << i))) continue;
        const int index = tile + m_steps[i];
        Tile& to = m_tiles[index];
        if (to.closed == m_search) continue;
        // The terms stand as in the distance: a diagonal step isn't quite 1.41.
        const double cost = i < 4 ? from.cost + 1 : ((from.cost + DIAGONAL) + 2) - 2;
        const bool isNew = to.opened != m_search;
        if (!isNew && cost >= to.cost) continue;
        to.parent = tile;
        to.cost = cost;
        if (isNew) {  // a tile that grows cheaper later keeps its place
            to.opened = m_search;
            open(index, cost + distance(index, goal));
        }
    }
}

void TileGraph::_getPath(GridPoint start, GridPoint goal, std::vector<GridPoint>& way) {
    const int first = _getTileIndex(start), wanted = _getTileIndex(goal);
    ++m_search;
    m_closed.clear();
    std::fill(m_lines.begin(), m_lines.end(), Line{});
    m_cheapest = m_lines.size();
    m_tiles[first].cost = 0;
    m_tiles[first].parent = -1;

    int tile = first;
    while (tile >= 0 && tile != wanted) {
        m_closed.push_back(tile);
        m_tiles[tile].closed = m_search;
        expand(tile, wanted);
        tile = takeCheapest();
    }
    if (tile < 0)
        tile = *std::min_element(m_closed.begin(), m_closed.end(),
                                 [&](int a, int b) { return distance(a, wanted) < distance(b, wanted); });

    way.clear();
    for (; tile >= 0; tile = m_tiles[tile].parent) way.push_back(cellOf(tile));
    std::reverse(way.begin(), way.end());
}

}  // namespace qor
