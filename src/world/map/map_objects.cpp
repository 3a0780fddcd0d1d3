#include "world/map/map_objects.h"

#include "base/amf/zip.h"
#include "world/map/map_definition.h"

namespace qor {

void TileInfo::write(amf::Output& out) const {
    _serializeIntPoint(position, out);
    // A copy, so that it stands here whole and is no reference to the map's own tile.
    out.writeObject(gridTile ? std::make_shared<GridTileDefinition>(*gridTile) : nullptr);
    out.writeBool(writeToGrid);
}

void TileInfo::read(amf::Input& in) {
    position = _deserializeIntPoint(in);
    gridTile = in.readOptional<GridTileDefinition>();
    writeToGrid = in.readBool();
}

void MapObjectSettings::write(amf::Output& out) const {
    out.writeObjects(placements);
    out.writeObject(model);
    out.writeObjects(physicalPolygons);
    out.writeObjects(pseudoPolygons);
    out.writeBool(roundToTile);
    out.writeBool(modified);
    out.writeObjects(positions);
}

void MapObjectSettings::read(amf::Input& in) {
    placements = in.readObjects<GraphicalElementPlacement>();
    model = in.readObject<ModelInfo>();
    physicalPolygons = in.readObjects<PhysicalPolygonDefinition>();
    pseudoPolygons = in.readObjects<amf::PseudoPolygonRecord>();
    roundToTile = in.readBool();
    modified = in.readBool();
    if (in.fileVersion >= 7) positions = in.readObjects<PositionDefinition>();
}

void MapObjectIdetificator::write(amf::Output& out) const {
    out.writeInt(id);
    _serializeIntPoint(position, out);
    out.writeInt(infoBoxId);
    out.writeObject(settings);
}

void MapObjectIdetificator::read(amf::Input& in) {
    id = in.readInt();
    position = _deserializeIntPoint(in);
    if (in.fileVersion < 6) return;
    infoBoxId = in.readInt();
    settings = in.readObject<MapObjectSettings>();
}

void BitmapPlaceData::write(amf::Output& out) const {
    out.writeInt(width);
    out.writeInt(height);
    out.writeInt(tileSize);
    out.writeBool(smoothing);
    out.writeInt(static_cast<int>(bitmaps.size()));
    for (const Bitmap& bitmap : bitmaps) {
        amf::Output bytes;
        bytes.writeInt(bitmap.x);
        bytes.writeInt(bitmap.y);
        bytes.writeBool(bitmap.smoothing);
        bytes.writeInt(bitmap.width);
        for (const uint32_t pixel : bitmap.pixels) bytes.writeUint(pixel);
        out.writeValue(std::make_shared<amf::ByteArray>(amf::pack(bytes.bytes())));
    }
}

void BitmapPlaceData::read(amf::Input& in) {
    width = in.readInt();
    height = in.readInt();
    tileSize = in.readInt();
    smoothing = in.readBool();
    bitmaps = in.readList([&] {
        const amf::Bytes bytes = in.readPacked();
        amf::Input data(bytes);
        Bitmap bitmap{data.readInt(), data.readInt(), data.readBool(), data.readInt(), {}};
        const size_t pixels = data.left() / 4;
        if (bitmap.width < 1 || pixels == 0 || pixels % bitmap.width != 0)
            throw DataError("a picture of the ground with broken rows");
        bitmap.pixels.reserve(pixels);
        for (size_t i = 0; i < pixels; ++i) bitmap.pixels.push_back(data.readUint());
        return bitmap;
    });
}

}  // namespace qor
