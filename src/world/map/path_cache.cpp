#include "world/map/path_cache.h"

#include <algorithm>

namespace qor {

uint64_t FoundedPath::key(GridPoint start, GridPoint goal) const {
    return static_cast<uint64_t>(indexOf(start)) << 32 | indexOf(goal);
}

const std::vector<GridPoint>* FoundedPath::_getFoundedPath(GridPoint start, GridPoint goal) const {
    const auto found = m_ways.find(key(start, goal));
    return found == m_ways.end() ? nullptr : &found->second;
}

void FoundedPath::_addPath(GridPoint start, GridPoint goal, const std::vector<GridPoint>& way) {
    const uint64_t name = key(start, goal);
    if (!m_ways.emplace(name, way).second) return;
    for (const GridPoint cell : way) m_throughCell[indexOf(cell)].push_back(name);
}

void FoundedPath::_mapModify(GridPoint cell) {
    for (int x = std::max(0, cell._x - 1); x <= std::min(m_width - 1, cell._x + 1); ++x)
        for (int y = std::max(0, cell._y - 1); y <= std::min(m_height - 1, cell._y + 1); ++y)
            while (!m_throughCell[indexOf({x, y})].empty()) drop(m_throughCell[indexOf({x, y})].back());
}

void FoundedPath::drop(uint64_t name) {
    const auto way = m_ways.find(name);
    for (const GridPoint cell : way->second) std::erase(m_throughCell[indexOf(cell)], name);
    m_ways.erase(way);
}

}  // namespace qor
