#pragma once

#include <climits>
#include <memory>
#include <string>
#include <vector>

#include "base/config.h"
#include "world/map/grid_tile.h"
#include "world/map/map_objects.h"

namespace qor {

// Where a side's units enter the map.
struct PortalDefinition : OrderedRecord {
    void serialize(Fields& fields) override;

    IntPoint position;        // pixels; where units appear
    GridPoint firstGridTile;  // where the units' route starts
    IntPoint buttonPosition;
    std::string pictureId;
};

// Where the route of a side's units ends.
struct FinishPlace : OrderedRecord {
    void serialize(Fields& fields) override { fields(gridCoordinate, finishAnimPoint); }

    GridPoint gridCoordinate;
    IntPoint finishAnimPoint;
};

// The start position of one player.
struct PositionDefinition : OrderedRecord {
    void serialize(Fields& fields) override;
    bool hasBase() const { return baseGraphicId != GameConfig::NO_BASE_ON_POSITION; }
    // Where the player's camera starts, in pixels.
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
    void serialize(Fields& fields) override;

    int gridStartX = 0, gridStartY = 0;  // pixels; always 0 after readMap()
    int gridWidth = 0, gridHeight = 0;   // cells
    int tileWidth = MapConfig::TILE_WIDTH, tileHeight = MapConfig::TILE_HEIGHT;
    int physicalWidth = 1, physicalHeight = 1;  // pixels
};

// A decoration, drawn with the animation `graphicId`.
struct GraphicalElementPlacement : OrderedRecord {
    static constexpr int UNSET = INT_MIN;

    void serialize(Fields& fields) override;
    IntPoint pixel() const;  // the position in pixels, even if x and y are a cell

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

// Stored in map files, but not used.
struct GridOwner : OrderedRecord {
    void serialize(Fields& fields) override { fields(position, playerOwners); }

    IntPoint position;
    std::vector<bool> playerOwners;
};

// A battlefield, as stored in a map file. During a battle, only GridTileDefinition::m_occupied changes.
class MapDefinition : public OrderedRecord {
public:
    void serialize(Fields& fields) override;

    // Replaces the grid with default tiles, and changes `dimensions` to match.
    void _generateDefaultMapy(int width, int height);
    GridTileDefinition* tileAt(GridPoint cell) const;  // null outside the grid
    std::vector<GridPoint> _getUnwalkablePositions() const;
    const PositionDefinition& positionOf(int mapPosition) const { return *positions[mapPosition]; }

    std::string backgroundPictureId;
    int gridWidth = 0, gridHeight = 0;  // not used; see `dimensions`
    std::shared_ptr<MapDimensions> dimensions = std::make_shared<MapDimensions>();
    std::vector<std::shared_ptr<PositionDefinition>> positions;
    std::vector<std::vector<std::shared_ptr<GridTileDefinition>>> tiles;  // by column, then row
    std::vector<PseudoPolygon> pseudoPolygons;
    std::vector<PhysicalPolygonDefinition> physicalPolygons;
    std::vector<std::shared_ptr<GraphicalElementPlacement>> placements;
    std::vector<std::shared_ptr<MapObjectIdetificator>> mapObjects;
    std::vector<std::vector<std::shared_ptr<GridOwner>>> gridOwners;
    std::string mapFileName = "mapDefaultName";
    std::shared_ptr<BitmapPlaceData> bitmapPlaceData = std::make_shared<BitmapPlaceData>();
};

void registerMapAliases();
// Throws DataError if the map isn't valid.
std::unique_ptr<MapDefinition> readMap(std::span<const uint8_t> file);

}  // namespace qor
