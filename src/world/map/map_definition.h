#pragma once

#include <climits>
#include <memory>
#include <string>
#include <vector>

#include "base/config.h"
#include "world/map/grid_tile.h"
#include "world/map/map_objects.h"

namespace qor {

// Where a side's units enter the battlefield.
struct PortalDefinition : OrderedRecord {
    void own(Fields& fields) override;

    IntPoint position;        // where a unit's body begins
    GridPoint firstGridTile;  // where its route begins
    IntPoint buttonPosition;
    std::string pictureId;
};

// Where the routes of a position's own units end.
struct FinishPlace : OrderedRecord {
    void own(Fields& fields) override { fields(gridCoordinate, finishAnimPoint); }

    GridPoint gridCoordinate;
    IntPoint finishAnimPoint;
};

// A start position: entry i of the map serves the player who plays from position i.
struct PositionDefinition : OrderedRecord {
    void own(Fields& fields) override;
    bool hasBase() const { return baseGraphicId != GameConfig::NO_BASE_ON_POSITION; }
    // Where its player looks first: the base, or else the first gate.
    IntPoint initialView() const { return hasBase() ? basePosition : portals.front()->position; }

    int positionIndex = 0;
    std::vector<std::shared_ptr<PortalDefinition>> portals;
    std::vector<std::shared_ptr<FinishPlace>> finishPlaces;
    IntPoint basePosition;
    std::string baseGraphicId;

private:
    int m_version = 0;
};

struct MapDimensions : OrderedRecord {
    void own(Fields& fields) override;

    int gridStartX = 0, gridStartY = 0;  // pixels; 0 once the map is read
    int gridWidth = 0, gridHeight = 0;   // cells
    int tileWidth = MapConfig::TILE_WIDTH, tileHeight = MapConfig::TILE_HEIGHT;
    int physicalWidth = 1, physicalHeight = 1;  // pixels
};

// A decoration, named by its animation.
struct GraphicalElementPlacement : OrderedRecord {
    static constexpr int UNSET = INT_MIN;

    void own(Fields& fields) override;
    IntPoint pixel() const;  // a cell's centre, or the point itself

    std::string graphicId;
    std::string libraryClassAlias;
    bool isGridPoint = false;
    int x = UNSET, y = UNSET;
    int playersPositionIndex = UNSET;
    int rotation = UNSET;
    double scaleX = -1, scaleY = -1;
    Point registrationPoint;
    std::string otherDescription;
};

// Whose a point of the map is. No rule asks.
struct GridOwner : OrderedRecord {
    void own(Fields& fields) override { fields(position, playerOwners); }

    IntPoint position;
    std::vector<bool> playerOwners;
};

// One battlefield, as its file tells it. During a battle only the state of its tiles changes.
class MapDefinition : public OrderedRecord {
public:
    void own(Fields& fields) override;

    // A grid of default tiles, and dimensions to match.
    void _generateDefaultMapy(int width, int height);
    GridTileDefinition* tileAt(GridPoint cell) const;  // none beside the grid
    std::vector<GridPoint> _getUnwalkablePositions() const;
    const PositionDefinition& positionOf(int mapPosition) const { return *positions[mapPosition]; }

    std::string backgroundPictureId;
    int gridWidth = 0, gridHeight = 0;  // stored beside the grid; the dimensions are what counts
    std::shared_ptr<MapDimensions> dimensions = std::make_shared<MapDimensions>();
    std::vector<std::shared_ptr<PositionDefinition>> positions;
    std::vector<std::vector<std::shared_ptr<GridTileDefinition>>> tiles;  // columns of rows
    std::vector<PseudoPolygon> pseudoPolygons;
    std::vector<PhysicalPolygonDefinition> physicalPolygons;
    std::vector<std::shared_ptr<GraphicalElementPlacement>> placements;
    std::vector<std::shared_ptr<MapObjectIdetificator>> mapObjects;
    std::vector<std::vector<std::shared_ptr<GridOwner>>> gridOwners;
    std::string mapFileName = "mapDefaultName";
    std::shared_ptr<BitmapPlaceData> bitmapPlaceData = std::make_shared<BitmapPlaceData>();
};

void registerMapAliases();
// The whole file. Throws DataError with the reason when it is no sound map.
std::unique_ptr<MapDefinition> readMap(std::span<const uint8_t> file);

}  // namespace qor
