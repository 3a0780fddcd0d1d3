#pragma once

#include <memory>

#include "world/map/map_definition.h"
#include "world/map/pathfinding_controler.h"

namespace qor {

class IGuiNotifier;

// The map during a battle: which tiles are occupied by buildings, and pathfinding.
class MapLogic {
public:
    explicit MapLogic(std::unique_ptr<MapDefinition> map);

    void _setNotifier(IGuiNotifier& notifier) { m_notifier = &notifier; }
    PathfindingControler& _getPathfinding() { return m_pathfinding; }
    const MapDefinition& _getMapDefinition() const { return *m_map; }

    // Outside the grid, both return a tile with `outOfMap`, on which nothing can be built.
    GridTileDefinition& _getMapObjectByPixel(IntPoint pixel);
    GridTileDefinition& _getMapObjectByPosition(GridPoint cell);
    // Returns whether a building on the cell would block the ground path of a side, from its first portal to
    // its finish.
    bool _isItBlocking(GridPoint cell, int mapPosition);

    void _tileFilled(GridPoint cell);
    void _tileFreed(GridPoint cell);

private:
    std::unique_ptr<MapDefinition> m_map;
    PathfindingControler m_pathfinding;
    GridTileDefinition m_outOfMap;
    IGuiNotifier* m_notifier = nullptr;
};

}  // namespace qor
