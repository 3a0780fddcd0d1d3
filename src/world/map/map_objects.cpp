/*
 * Reads and writes the map objects and ground pictures of a map file. Which fields a map object
 * has depends on the file version that MapDefinition stores beforehand. Each picture is a
 * compressed block with its own layout.
 */
#include "world/map/map_objects.h"

#include "base/amf/compression.h"
#include "world/map/map_definition.h"

namespace qor {
namespace {

void writeBitmap(const BitmapPlaceData::Bitmap& bitmap, amf::Output& out) {
    amf::Output bytes;
    bytes.writeInt(bitmap.x);
    bytes.writeInt(bitmap.y);
    bytes.writeBool(bitmap.smoothing);
    bytes.writeInt(bitmap.width);
    for (const uint32_t pixel : bitmap.pixels) bytes.writeUint(pixel);
    out.writeValue(std::make_shared<amf::ByteArray>(amf::compress(bytes.bytes())));
}

BitmapPlaceData::Bitmap readBitmap(amf::Input& in) {
    const amf::Bytes bytes = in.readCompressed();
    amf::Input data(bytes);
    // Braces guarantee evaluation from left to right, so the reads follow the order used in
    // writeBitmap().
    BitmapPlaceData::Bitmap bitmap{data.readInt(), data.readInt(), data.readBool(), data.readInt(), {}};
    const size_t pixels = data.bytesLeft() / 4;
    // The height isn't stored. With a width of 4, 48 remaining bytes are 12 pixels, or 3 rows,
    // while 10 pixels would fail. Testing the width first prevents a division by zero.
    if (bitmap.width < 1 || pixels == 0 || pixels % bitmap.width != 0)
        throw DataError("a ground picture has an incomplete row");
    bitmap.pixels.reserve(pixels);
    for (size_t i = 0; i < pixels; ++i) bitmap.pixels.push_back(data.readUint());
    return bitmap;
}

}  // namespace

void TileInfo::serialize(Fields& fields) {
    // Write a copy of the tile. Otherwise the file would only have a reference to the same tile of the map.
    auto tile = gridTile ? std::make_shared<GridTileDefinition>(*gridTile) : nullptr;
    fields(position, tile, writeToGrid);
    // When writing, `gridTile` keeps pointing to the original tile and the copy is dropped.
    if (fields.reading()) gridTile = tile;
}

void MapObjectSettings::serialize(Fields& fields) {
    fields(placements);
    fields.required(model);
    fields(physicalPolygons, pseudoPolygons, roundToTile, modified);
    if (fields.fileVersion() >= 7) fields(positions);
}

void MapObjectIdetificator::serialize(Fields& fields) {
    fields(id, position);
    // Older files end here, so the info box and the settings keep their defaults.
    if (fields.fileVersion() < 6) return;
    fields(infoBoxId);
    fields.required(settings);
}

void BitmapPlaceData::serialize(Fields& fields) {
    fields(width, height, tileSize, smoothing);
    fields.list(bitmaps, writeBitmap, readBitmap);
}

}  // namespace qor
