/*
 * Reads, checks and writes battlefields, and builds default grids of a given size. readMap()
 * registers the class aliases, decodes the file, checks the result and finally moves the pixel
 * positions so that the grid starts at 0, 0. The serialize methods serve both reading and writing,
 * so the order of their fields is the layout of the file. Version numbers decide which fields are
 * present, and absent ones keep their defaults.
 */
#include "world/map/map_definition.h"

#include <algorithm>
#include <map>

#include "base/amf/fields.h"

namespace qor {
namespace {

constexpr int VERSION = 8;
constexpr int PORTAL_VERSION = 1;
constexpr int PLACEMENT_VERSION = 1;
constexpr int MAX_CELLS = 1000;    // columns or rows
constexpr int MAX_PIXELS = 35000;  // width or height

void checkSize(int size, int max, const char* what) {
    if (size < 0 || size > max) throw DataError(std::string("invalid ") + what + ": " + std::to_string(size));
}

// Throws DataError if no battle can take place on the map.
void checkBattlefield(const MapDefinition& map) {
    const MapDimensions& size = *map.dimensions;
    // checkSize() accepts 0, so an empty grid needs its own test.
    if (std::min(size.gridWidth, size.gridHeight) < 1) throw DataError("the map has no cells");
    checkSize(static_cast<int>(map.tiles.size()), MAX_CELLS, "grid size");
    // The lengths of the tile lists come from the file independently of the dimensions, so they
    // have their own limits.
    for (const auto& column : map.tiles) checkSize(static_cast<int>(column.size()), MAX_CELLS, "column size");
    if (map.positions.size() < 2) throw DataError("the map has fewer than two start positions");
    // A file can contain more or fewer tiles than its dimensions say.
    const auto isOnGrid = [&](GridPoint cell) {
        // tileAt() rejects negative cells and cells without a tile; the comparisons reject tiles
        // beyond the stated dimensions.
        return map.tileAt(cell) && cell._x < size.gridWidth && cell._y < size.gridHeight;
    };
    for (const auto& position : map.positions) {
        // Other code, such as initialView() and MapLogic::_isItBlocking(), calls front() on these
        // lists without a test, so they must not be empty.
        if (!position || position->portals.empty() || position->finishPlaces.empty())
            throw DataError("a start position has no portal or no finish place");
        for (const auto& portal : position->portals)
            if (!isOnGrid(portal->firstGridTile)) throw DataError("a portal is outside the grid");
        for (const auto& finish : position->finishPlaces)
            if (!isOnGrid(finish->gridCoordinate)) throw DataError("a finish place is outside the grid");
    }
}

// Shifts all positions, so that the grid starts at 0, 0.
void moveGridToOrigin(MapDefinition& map) {
    MapDimensions& size = *map.dimensions;
    std::map<int*, int> shifts;  // by address, because a record that is used twice must move only once
    // This only notes the offset for an address. The values change later, in one pass over the
    // map.
    const auto shift = [&](int& x, int& y) {
        shifts[&x] = size.gridStartX;
        shifts[&y] = size.gridStartY;
    };
    for (const auto& position : map.positions) {
        shift(position->basePosition._x, position->basePosition._y);
        for (const auto& portal : position->portals)
            for (IntPoint* place : {&portal->position, &portal->buttonPosition}) shift(place->_x, place->_y);
        for (const auto& finish : position->finishPlaces)
            shift(finish->finishAnimPoint._x, finish->finishAnimPoint._y);
    }
    for (const auto& placement : map.placements)
        if (!placement->isGridPoint) shift(placement->x, placement->y);
    // The battlefield loses the strip before the grid: a width of 1000 with an offset of 40
    // becomes 960. At least 1 pixel remains, because reading requires the offset to be smaller
    // than the size.
    shift(size.physicalWidth, size.physicalHeight);
    // The subtraction is done in double because an int could overflow, for example when a
    // placement's x is still UNSET (INT_MIN).
    for (const auto& [place, by] : shifts) *place = toInt32(static_cast<double>(*place) - by);
    // Polygons aren't reached through int addresses, so each is rebuilt at its new position with
    // the same shape.
    for (PseudoPolygon& polygon : map.pseudoPolygons) {
        const Point at = polygon._getPosition();
        polygon = {{at.x - size.gridStartX, at.y - size.gridStartY}, polygon._getPseudoPolygonalDefinition()};
    }
    // The offsets are cleared last, because the steps above still read them.
    size.gridStartX = size.gridStartY = 0;
}

}  // namespace

void PortalDefinition::serialize(Fields& fields) {
    const int version = fields.version(PORTAL_VERSION);
    fields(position, firstGridTile);
    // Version 0 has no button position, so the default remains.
    if (version >= 1) fields(buttonPosition);
    fields(pictureId);
}

void PositionDefinition::serialize(Fields& fields) {
    fields(m_version, positionIndex, portals, finishPlaces, baseGraphicId);
    fields.asObject<amf::IntPointRecord>(basePosition);
}

void MapDimensions::serialize(Fields& fields) {
    fields(gridStartX, gridStartY, gridWidth, gridHeight, tileWidth, tileHeight, physicalWidth,
           physicalHeight);
    if (!fields.reading()) return;
    for (const int size : {gridWidth, gridHeight}) checkSize(size, MAX_CELLS, "grid size");
    for (const int size : {physicalWidth, physicalHeight}) checkSize(size, MAX_PIXELS, "battlefield size");
    // The offset must lie inside the battlefield. A physical size of 0 makes the limit -1, which
    // no offset can meet, so that size is rejected here too.
    checkSize(gridStartX, physicalWidth - 1, "grid offset");
    checkSize(gridStartY, physicalHeight - 1, "grid offset");
}

void GraphicalElementPlacement::serialize(Fields& fields) {
    const int version = fields.version(PLACEMENT_VERSION);
    fields(graphicId, libraryClassAlias, isGridPoint, x, y, playersPositionIndex, rotation, scaleX, scaleY);
    // Version 0 has a value here that is dropped. It must still be read, or otherDescription would
    // be taken from the wrong place.
    if (version == 0)
        fields.reading()->readValue();
    else
        fields(registrationPoint);
    fields(otherDescription);
}

IntPoint GraphicalElementPlacement::pixel() const {
    return isGridPoint ? _gridToScreenCenter({x, y}, MapConfig::TILE_WIDTH) : IntPoint{x, y};
}

void MapDefinition::serialize(Fields& fields) {
    const int version = fields.version(VERSION);
    // Nested map objects choose their fields by this version, so it must be set before they are
    // read.
    if (fields.reading()) fields.reading()->fileVersion = version;
    fields(backgroundPictureId, gridWidth, gridHeight);
    fields.required(dimensions);
    // Version 1 needs a conversion: the raw value is read first and then turned into the type of
    // `positions`.
    if (version == 1)
        positions = amf::Convert<decltype(positions)>::from(fields.reading()->readValue());
    else
        fields(positions);
    fields(tiles);
    fields.list(pseudoPolygons, _serializePseudoPolygon, _deserializePseudoPolygon);
    fields(physicalPolygons);
    // A version 3 file, for example, has placements but no map objects, owners, file name or
    // ground pictures.
    if (version >= 1) fields(placements);
    if (version >= 4) fields(mapObjects, gridOwners);
    if (version >= 5) fields(mapFileName);
    if (version >= 8) fields.required(bitmapPlaceData);
}

void MapDefinition::_generateDefaultMapy(int width, int height) {
    gridWidth = dimensions->gridWidth = width;
    gridHeight = dimensions->gridHeight = height;
    dimensions->physicalWidth = width * dimensions->tileWidth;
    dimensions->physicalHeight = height * dimensions->tileHeight;
    // All old columns are dropped. A width of 3 and a height of 2 give three columns of two tiles.
    // Start positions, polygons and decorations stay unchanged.
    tiles.assign(width, {});
    for (int x = 0; x < width; ++x)
        for (int y = 0; y < height; ++y) {
            tiles[x].push_back(std::make_shared<GridTileDefinition>());
            tiles[x][y]->position = {x, y};
        }
}

GridTileDefinition* MapDefinition::tileAt(GridPoint cell) const {
    // The column is tested before its length is read, and columns may differ in length. The map
    // keeps ownership of the returned tile.
    const bool inside = cell._x >= 0 && cell._x < static_cast<int>(tiles.size()) && cell._y >= 0 &&
                        cell._y < static_cast<int>(tiles[cell._x].size());
    return inside ? tiles[cell._x][cell._y].get() : nullptr;
}

// Occupied tiles count as well as those that the map defines as unwalkable. The cell is taken from
// the tile's own `position`, not from its place in the lists.
std::vector<GridPoint> MapDefinition::_getUnwalkablePositions() const {
    std::vector<GridPoint> cells;
    for (const auto& column : tiles)
        for (const auto& tile : column)
            if (!tile->_isWalkable()) cells.push_back(tile->position);
    return cells;
}

void registerMapAliases() {
    // These prefixes belong to the file format and are independent of the C++ namespaces, so they
    // must stay the same when code is moved.
    amf::Aliases& all = amf::aliases();
    all.addAll<MapDefinition, MapDimensions, PositionDefinition, PortalDefinition, FinishPlace,
               GridTileDefinition, BonusPlacerPair, GraphicalElementPlacement>("world.map.");
    all.addAll<Bonus>("world.dataStructures.");
    all.addAll<GridOwner>("com.zarvin.qor.mapObjectControler.structure.");
    all.addAll<BitmapPlaceData>("com.zarvin.qor.rendering.");
    const std::string objects = "com.zarvin.qor.mapObjectControler.objects.";
    all.add<MapObjectIdetificator>(objects + "MapObjectView", "MapObjectIdetificator");
    all.add<MapObjectSettings>(objects + "idetificator", "MapObjectSettings");
    all.addAll<ModelInfo, TileInfo>(objects + "mapObject.model.");
}

std::unique_ptr<MapDefinition> readMap(std::span<const uint8_t> file) {
    registerMapAliases();
    auto map = std::make_unique<MapDefinition>(*amf::fromBytes<MapDefinition>(file));
    // The check must come before the move, which dereferences each start position; the check
    // rejects null ones.
    checkBattlefield(*map);
    moveGridToOrigin(*map);
    return map;
}

}  // namespace qor
