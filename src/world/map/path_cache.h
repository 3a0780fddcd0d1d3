#pragma once

#include <cstdint>
#include <unordered_map>
#include <vector>

#include "base/point.h"

namespace qor {

// Ways that were found up to their goal, until a tile on them or beside them changes. Units on one lane ask
// for the same ones again and again.
class FoundedPath {
public:
    FoundedPath(int width, int height) : m_width(width), m_height(height), m_throughCell(width * height) {}

    const std::vector<GridPoint>* _getFoundedPath(GridPoint start, GridPoint goal) const;
    void _addPath(GridPoint start, GridPoint goal, const std::vector<GridPoint>& way);
    void _mapModify(GridPoint cell);

private:
    uint64_t key(GridPoint start, GridPoint goal) const;
    void drop(uint64_t way);
    size_t indexOf(GridPoint cell) const { return static_cast<size_t>(cell._x) * m_height + cell._y; }

    int m_width;
    int m_height;
    std::unordered_map<uint64_t, std::vector<GridPoint>> m_ways;
    std::vector<std::vector<uint64_t>> m_throughCell;  // the ways by their keys
};

}  // namespace qor
