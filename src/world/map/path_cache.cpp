/*
 * Stores paths by start and goal, and lists for each cell the paths that cross it. Both containers
 * must change together, so that a changed cell can drop the affected paths without a search
 * through all of them.
 */
#include "world/map/path_cache.h"

#include <algorithm>

namespace qor {

uint64_t FoundedPath::keyOf(GridPoint start, GridPoint goal) const {
    // The start fills the upper 32 bits, so the way back has a different key.
    return static_cast<uint64_t>(indexOf(start)) << 32 | indexOf(goal);
}

const std::vector<GridPoint>* FoundedPath::_getFoundedPath(GridPoint start, GridPoint goal) const {
    const auto found = m_paths.find(keyOf(start, goal));
    return found == m_paths.end() ? nullptr : &found->second;
}

void FoundedPath::_addPath(GridPoint start, GridPoint goal, const std::vector<GridPoint>& path) {
    const uint64_t key = keyOf(start, goal);
    // A known key keeps its path; returning avoids listing it twice.
    if (!m_paths.emplace(key, path).second) return;
    for (const GridPoint cell : path) m_keysByCell[indexOf(cell)].push_back(key);
}

void FoundedPath::_mapModify(GridPoint cell) {
    for (int x = std::max(0, cell._x - 1); x <= std::min(m_width - 1, cell._x + 1); ++x)
        for (int y = std::max(0, cell._y - 1); y <= std::min(m_height - 1, cell._y + 1); ++y)
            while (!m_keysByCell[indexOf({x, y})].empty()) remove(m_keysByCell[indexOf({x, y})].back());
}

// The key is passed by value because its list entry is erased here. That erasure also ends the
// loop in _mapModify().
void FoundedPath::remove(uint64_t key) {
    const auto path = m_paths.find(key);
    for (const GridPoint cell : path->second) std::erase(m_keysByCell[indexOf(cell)], key);
    m_paths.erase(path);
}

}  // namespace qor
