#pragma once

#include <memory>
#include <optional>

#include "base/point.h"
#include "world/map/map_definition.h"
#include "world/map/pathfinding_controler.h"

namespace qor {

class IGuiNotifier;

// The map during a battle: what lies where, and which tiles are taken by buildings.
class MapLogic {
public:
    explicit MapLogic(std::unique_ptr<MapDefinition> map);

    void _setNotifier(IGuiNotifier& notifier);
    PathfindingControler& _getPathfinding();
    const MapDefinition& _getMapDefinition() const;

    // Beside the grid both answer one tile that is off the map: nothing can be built there.
    GridTileDefinition& _getMapObjectByPixel(IntPoint pixel);
    GridTileDefinition& _getMapObjectByPosition(GridPoint cell);
    std::optional<IntPoint> _getFinishPlacePositionByGrid(GridPoint cell) const;

    void _tileFilled(GridPoint cell);
    void _tileFreed(GridPoint cell);
};

}  // namespace qor
