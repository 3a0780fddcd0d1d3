/*
 * Looks up tiles during a battle and keeps their occupation in step with pathfinding. Filling or
 * freeing a tile updates the tile first, then pathfinding, and then informs the notifier, which
 * must have been set by then. Lookups outside the grid share one tile marked as out of the map.
 */
#include "world/map/map_logic.h"

#include "world/core/gui_notifier.h"

namespace qor {

// `m_map` is declared before `m_pathfinding`, so it already holds the map when pathfinding is
// built from it.
MapLogic::MapLogic(std::unique_ptr<MapDefinition> map) : m_map(std::move(map)), m_pathfinding(*m_map) {
    m_outOfMap.outOfMap = true;
}

GridTileDefinition& MapLogic::_getMapObjectByPixel(IntPoint pixel) {
    return pixel._x < 0 || pixel._y < 0
               ? m_outOfMap
               : _getMapObjectByPosition(_screenToGrid(pixel, MapConfig::TILE_WIDTH));
}

GridTileDefinition& MapLogic::_getMapObjectByPosition(GridPoint cell) {
    GridTileDefinition* tile = m_map->tileAt(cell);
    return tile ? *tile : m_outOfMap;
}

bool MapLogic::_isItBlocking(GridPoint cell, int mapPosition) {
    const PositionDefinition& position = m_map->positionOf(mapPosition);
    return m_pathfinding._isItBlocking(cell, position.portals.front()->firstGridTile,
                                       position.finishPlaces.front()->gridCoordinate);
}

void MapLogic::_tileFilled(GridPoint cell) {
    GridTileDefinition& tile = _getMapObjectByPosition(cell);
    // This must be read before _ocupate(), after which the tile never counts as walkable.
    const bool wasWalkable = tile._isWalkable();
    if (!tile.outOfMap) tile._ocupate();
    if (wasWalkable) m_pathfinding._tileFilled(cell);
    m_notifier->_mapDefChanged(tile);
}

void MapLogic::_tileFreed(GridPoint cell) {
    GridTileDefinition& tile = _getMapObjectByPosition(cell);
    tile._freed();
    // A tile that the map defines as unwalkable stays blocked for paths even when nothing occupies
    // it.
    if (tile._isWalkable()) m_pathfinding._tileIsFree(cell);
    m_notifier->_mapDefChanged(tile);
}

}  // namespace qor
