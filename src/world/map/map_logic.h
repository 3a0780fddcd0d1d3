#pragma once

#include <memory>

#include "world/map/map_definition.h"
#include "world/map/pathfinding_controler.h"

namespace qor {

class IGuiNotifier;

// The map during a battle, with pathfinding.
class MapLogic {
public:
    explicit MapLogic(std::unique_ptr<MapDefinition> map);

    void _setNotifier(IGuiNotifier& notifier) { m_notifier = &notifier; }
    PathfindingControler& _getPathfinding() { return m_pathfinding; }
    const MapDefinition& _getMapDefinition() const { return *m_map; }

    // Outside the grid, both functions return a tile with `outOfMap` set.
    GridTileDefinition& _getMapObjectByPixel(IntPoint pixel);
    GridTileDefinition& _getMapObjectByPosition(GridPoint cell);
    // Whether a building on the cell would block a side's ground path from its first portal to its finish.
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
