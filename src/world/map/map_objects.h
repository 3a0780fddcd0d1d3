#pragma once

#include <memory>
#include <vector>

#include "base/amf/fields.h"
#include "base/amf/polygons.h"

namespace qor {

class GridTileDefinition;
struct GraphicalElementPlacement;
struct PositionDefinition;

// One cell of a map object's footprint.
struct TileInfo : OrderedRecord {
    void serialize(Fields& fields) override;

    IntPoint position;  // in cells, relative to the map object
    std::shared_ptr<GridTileDefinition> gridTile;
    bool writeToGrid = true;
};
struct ModelInfo : OrderedRecord {
    void serialize(Fields& fields) override { fields(model); }

    std::vector<std::shared_ptr<TileInfo>> model;
};

struct MapObjectSettings : OrderedRecord {
    void serialize(Fields& fields) override;

    std::vector<std::shared_ptr<GraphicalElementPlacement>> placements;
    std::shared_ptr<ModelInfo> model = std::make_shared<ModelInfo>();
    std::vector<std::shared_ptr<PhysicalPolygonDefinition>> physicalPolygons;
    std::vector<std::shared_ptr<amf::PseudoPolygonRecord>> pseudoPolygons;
    bool roundToTile = false;
    bool modified = false;
    std::vector<std::shared_ptr<PositionDefinition>> positions;
};

// Stored in map files, but not used.
struct MapObjectIdetificator : OrderedRecord {
    void serialize(Fields& fields) override;

    int id = -1;
    IntPoint position;
    int infoBoxId = -1;
    std::shared_ptr<MapObjectSettings> settings = std::make_shared<MapObjectSettings>();
};

// Pictures of the ground. Stored in map files, but not used.
struct BitmapPlaceData : OrderedRecord {
    struct Bitmap {
        int x = 0, y = 0;
        bool smoothing = false;
        int width = 0;
        std::vector<uint32_t> pixels;  // ARGB, row by row
    };

    void serialize(Fields& fields) override;

    int width = 0, height = 0;
    int tileSize = 0;
    bool smoothing = false;
    std::vector<Bitmap> bitmaps;
};

}  // namespace qor
