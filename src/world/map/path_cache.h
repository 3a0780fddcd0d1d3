#pragma once

#include <cstdint>
#include <unordered_map>
#include <vector>

#include "base/point.h"

namespace qor {

// Caches paths that reached their goal, until a tile on or next to them changes.
class FoundedPath {
public:
    FoundedPath(int width, int height) : m_width(width), m_height(height), m_keysByCell(width * height) {}

    const std::vector<GridPoint>* _getFoundedPath(GridPoint start, GridPoint goal) const;
    void _addPath(GridPoint start, GridPoint goal, const std::vector<GridPoint>& path);
    void _mapModify(GridPoint cell);

private:
    uint64_t keyOf(GridPoint start, GridPoint goal) const;
    void remove(uint64_t key);
    size_t indexOf(GridPoint cell) const { return static_cast<size_t>(cell._x) * m_height + cell._y; }

    int m_width;
    int m_height;
    std::unordered_map<uint64_t, std::vector<GridPoint>> m_paths;
    std::vector<std::vector<uint64_t>> m_keysByCell;  // keys of the cached paths that cross each cell
};

}  // namespace qor
