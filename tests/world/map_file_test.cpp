/*
 * Checks that map files of versions 0 to 8 can be read, that invalid or damaged ones are refused,
 * and that reading puts the grid at the origin. Old files are put together byte by byte, since the
 * program itself writes version 8; maps in the current format are built as objects and serialized.
 * Many checks compare bytes instead of fields: a map is read, written again and compared with
 * another result. The class aliases are shared by the whole process, so they are registered before
 * each test and reset after it.
 */
#include <gtest/gtest.h>
#include <sys/resource.h>

#include "base/amf/compression.h"
#include "base/maths.h"
#include "world/core/gui_notifier.h"
#include "world/map/map_logic.h"

using namespace qor;

namespace {

// Writes a map with one cell in an old version of the file format.
class OldFile {
public:
    // The constructor writes the whole file into `out`, in the order in which the reader takes it.
    // A field that is added, left out or moved shifts everything behind it. Records nested in the
    // map have a version number of their own, which is 0 in files before version 4 and 1 after
    // that.
    explicit OldFile(int version) : m_version(version), m_hasOldRecords(version < 4) {
        object("world.map.MapDefinition");
        ints({version});
        out.writeText("background");
        ints({7, 7});
        object("world.map.MapDimensions");
        ints({0, 0, 1, 1, 35, 35, 35, 35});
        if (version == 1) {  // a vector with 2 objects, not fixed, and without a type
            for (const int byte : {0x10, 2 * 2 + 1, 0, 1}) out.writeByte(static_cast<uint8_t>(byte));
        } else {
            // The other versions, even version 0, store just the number of objects.
            ints({2});
        }
        // Both positions are the same, and their number must agree with the count above.
        position();
        position();
        ints({1, 1});
        tile();
        ints({1});
        outline();
        ints({1});
        outline();
        if (version >= 1) placement();
        // From here on, parts are only added at the end, so the file of a lower version stops
        // earlier.
        if (version >= 4) {
            mapObject();
            ints({1, 1});
            object("com.zarvin.qor.mapObjectControler.structure.GridOwner");
            ints({3, 4, 1});
            out.writeBool(true);
        }
        // This text becomes the map's file name. Older files get the default name.
        if (version >= 5) out.writeText("old");
        if (version >= 8) pictures();
    }

    amf::Output out;

private:
    void ints(std::initializer_list<int> values) {
        for (const int value : values) out.writeInt(value);
    }
    // Starts an AMF3 object: 0x0A marks an object and 0x07 says that its class is named here and
    // that it reads its own data. The fields therefore follow without names or types, and the
    // caller has to write them next.
    void object(std::string_view alias) {
        out.writeByte(0x0A);
        out.writeByte(0x07);
        // The length is doubled and 1 is added to show that the name itself follows. Each byte
        // carries 7 bits, so names of 64 or more characters need two bytes. For ModelInfo, with 67
        // characters, the number is 135 and the bytes are 0x81 and 0x07.
        const size_t head = 2 * alias.size() + 1;
        if (head >= 128) out.writeByte(static_cast<uint8_t>(0x80 | head >> 7));
        out.writeByte(static_cast<uint8_t>(head & 0x7F));
        out.writeRaw(alias.data(), alias.size());
    }
    void position() {
        object("world.map.PositionDefinition");
        ints({0, 5, 1});
        object("world.map.PortalDefinition");
        ints({!m_hasOldRecords, 10, 11, 0, 0});
        // Old portals have no button position, and the reader has to leave it at 0, 0.
        if (!m_hasOldRecords) ints({20, 21});
        out.writeText("gate");
        ints({1});
        object("world.map.FinishPlace");
        ints({0, 0, 30, 31});
        out.writeText("base");
        // An object with two named members, stored as floating-point numbers.
        constexpr std::string_view POINT = "com.zarvin.utils.math.element.IntPoint";
        // The second number holds the 2 members in its upper bits and 3 in the lower ones, which
        // announces a class with named members that is described here. The third is the length of
        // the class name, 2 * 38 + 1 = 77, small enough for one byte.
        for (const size_t byte : {size_t{0x0A}, size_t{2 * 16 + 3}, 2 * POINT.size() + 1})
            out.writeByte(static_cast<uint8_t>(byte));
        out.writeRaw(POINT.data(), POINT.size());
        // The 5 before each name is its length, 2 * 2 + 1.
        out.writeRaw("\5_x\5_y", 6);
        for (const double value : {40, 41}) {
            // 0x05 marks a floating-point number. The reader has to turn both into integers.
            out.writeByte(0x05);
            out.writeDouble(value);
        }
    }
    void tile() {
        object("world.map.GridTileDefinition");
        ints({!m_hasOldRecords});
        // There are three lists of permissions with one entry for each of the two players. Only
        // the first list allows both, so lists read in the wrong order are noticed.
        for (int permissions = 0; permissions < 3; ++permissions) {
            ints({2});
            out.writeBool(true);
            out.writeBool(permissions == 0);
        }
        ints({9, 0, 0});
        out.writeBool(true);
        ints({1});
        object("world.map.BonusPlacerPair");
        out.writeObject(std::make_shared<Bonus>(12, true));
        out.writeText("max_range");
        if (!m_hasOldRecords) ints({3});
    }
    void outline() {
        // First the position, then three points relative to it. The rectangle around them is 10 by
        // 10 and starts at 1.5, 2.5.
        for (const double value : {1.5, 2.5}) out.writeDouble(value);
        ints({3});
        for (const double value : {0, 0, 10, 0, 0, 10}) out.writeDouble(value);
    }
    void placement() {
        ints({1});
        object("world.map.GraphicalElementPlacement");
        ints({!m_hasOldRecords});
        out.writeText("TREE");
        out.writeText("");
        out.writeBool(true);
        ints({2, 3, 0, 0});
        for (const double value : {1, 1}) out.writeDouble(value);
        // Old records have a value of arbitrary type where newer ones have the registration point.
        // The reader must skip it completely, or the text after it would come out wrong.
        if (m_hasOldRecords)
            out.writeValue("anything");
        else
            for (const double value : {6, 7}) out.writeDouble(value);
        out.writeText("end");
    }
    void mapObject() {
        const std::string objects = "com.zarvin.qor.mapObjectControler.objects.";
        ints({1});
        object(objects + "MapObjectView");
        ints({4, 70, 71});
        // The fields of this record depend on the version of the map: version 6 adds the box and
        // the settings, version 7 the positions.
        if (m_version < 6) return;
        ints({8});
        object(objects + "idetificator");
        ints({0});
        object(objects + "mapObject.model.ModelInfo");
        ints({0, 0, 0});
        out.writeBool(true);
        out.writeBool(false);
        if (m_version < 7) return;
        ints({1});
        position();
    }
    void pictures() {
        object("com.zarvin.qor.rendering.BitmapPlaceData");
        ints({35, 35, 560});
        out.writeBool(true);
        ints({1});
        // A picture is compressed on its own. After its position and a flag comes the width of 2
        // and then the four pixels, without their number, which follows from the length of the
        // data.
        amf::Output picture;
        for (const int value : {5, 6}) picture.writeInt(value);
        picture.writeBool(true);
        for (const int value : {2, 0x11223344, -1, 0, 1}) picture.writeInt(value);
        const amf::Bytes packed = amf::compress(picture.bytes());
        out.writeByte(0x0C);
        // The length fits into one byte only while the compressed picture is shorter than 64
        // bytes.
        out.writeByte(static_cast<uint8_t>(2 * packed.size() + 1));
        out.writeRaw(packed.data(), packed.size());
    }

    int m_version;
    bool m_hasOldRecords;
};

// A map of 12 by 6 cells with an object of every kind.
MapDefinition fullMap() {
    MapDefinition map;
    map._generateDefaultMapy(12, 6);
    // Two start positions are needed for a valid map. Each has its portal in one outer column and
    // its finish in the opposite one: 0 and 11, then 11 and 0.
    for (const int x : {0, 11}) {
        map.positions.push_back(std::make_shared<PositionDefinition>());
        map.positions.back()->portals = {std::make_shared<PortalDefinition>()};
        map.positions.back()->finishPlaces = {std::make_shared<FinishPlace>()};
        map.positions.back()->portals[0]->firstGridTile = {x, 3};
        map.positions.back()->finishPlaces[0]->gridCoordinate = {11 - x, 3};
    }
    // Tiles are addressed by column first, then row.
    map.tiles[5][2]->walkable = false;
    map.tiles[6][2]->buildBonuses = {std::make_shared<BonusPlacerPair>("player_income", 20)};
    map.pseudoPolygons = {{{100, 40}, {{0, 0}, {30, 0}, {0, 30}}}};
    map.placements = {std::make_shared<GraphicalElementPlacement>()};
    map.mapObjects = {std::make_shared<MapObjectIdetificator>()};
    map.mapObjects[0]->settings->model->model = {std::make_shared<TileInfo>()};
    // The tile now belongs to the map and to the model, so the file contains an object that is
    // used twice.
    map.mapObjects[0]->settings->model->model[0]->gridTile = map.tiles[0][0];
    // Eight pixels at a width of 4 make two rows.
    map.bitmapPlaceData->bitmaps = {{0, 0, false, 4, std::vector<uint32_t>(8, 0xFF00FF00)}};
    return map;
}

#ifdef __SANITIZE_ADDRESS__
constexpr long MAX_MEMORY = 1000;  // megabytes; the address sanitizer delays freeing memory
#else
constexpr long MAX_MEMORY = 50;
#endif

// Linux reports the peak in kilobytes. It never falls, so a difference between two calls shows
// only growth beyond the earlier peak.
long peakMegabytes() {
    rusage usage{};
    getrusage(RUSAGE_SELF, &usage);
    return usage.ru_maxrss / 1024;
}

class MapFile : public testing::Test {
protected:
    void SetUp() override { registerMapAliases(); }
    void TearDown() override { amf::aliases().reset(); }
};

}  // namespace

TEST_F(MapFile, MapsOfAllVersionsAreRead) {
    for (int version = 0; version <= 8; ++version) {
        SCOPED_TRACE(version);
        const OldFile file(version);
        const auto map = readMap(file.out.bytes());
        const bool hasOldRecords = version < 4;

        // The second position comes out right only if the reader took exactly the bytes of the
        // first.
        const PositionDefinition& position = *map->positions.at(1);
        EXPECT_EQ(position.portals[0]->firstGridTile, (GridPoint{0, 0}));
        EXPECT_EQ(position.portals[0]->buttonPosition, (hasOldRecords ? IntPoint{} : IntPoint{20, 21}));
        EXPECT_EQ(position.portals[0]->pictureId, "gate");
        EXPECT_EQ(position.finishPlaces[0]->finishAnimPoint, (IntPoint{30, 31}));
        EXPECT_EQ(position.basePosition, (IntPoint{40, 41}));
        const GridTileDefinition& tile = *map->tiles.at(0).at(0);
        EXPECT_EQ(tile.airWaypoint, (std::vector{true, true}));
        EXPECT_EQ(tile.build, (std::vector{true, false}));
        EXPECT_EQ(tile.buildBonuses[0]->bonus->amount, 12);
        // Old tiles have no such field, and all bits are set instead.
        EXPECT_EQ(tile.buildBit, hasOldRecords ? 0xFFFFFFFF : 3);
        EXPECT_EQ(map->pseudoPolygons[0]._getRectangle(), (Rectangle{1.5, 2.5, 10, 10}));

        // The comparison yields 0 or 1, the expected number of elements. ASSERT ends the test
        // before a missing element is accessed.
        ASSERT_EQ(map->placements.size(), version >= 1);
        if (version >= 1) {
            // The numbers are the centre of cell 2, 3 rounded up: 2 * 35 + 17.5 and 3 * 35 + 17.5.
            EXPECT_EQ(map->placements[0]->pixel(), (IntPoint{88, 123}));
            EXPECT_EQ(map->placements[0]->registrationPoint, (hasOldRecords ? Point{} : Point{6, 7}));
            EXPECT_EQ(map->placements[0]->otherDescription, "end");
        }
        ASSERT_EQ(map->mapObjects.size(), version >= 4);
        if (version >= 4) {
            const MapObjectIdetificator& object = *map->mapObjects[0];
            EXPECT_EQ(object.position, (IntPoint{70, 71}));
            EXPECT_EQ(object.infoBoxId, version >= 6 ? 8 : -1);
            EXPECT_EQ(object.settings->roundToTile, version >= 6);
            EXPECT_EQ(object.settings->positions.size(), version >= 7);
            EXPECT_EQ(map->gridOwners.at(0).at(0)->position, (IntPoint{3, 4}));
        }
        EXPECT_EQ(map->mapFileName, version >= 5 ? "old" : "mapDefaultName");
        ASSERT_EQ(map->bitmapPlaceData->bitmaps.size(), version >= 8);
        if (version >= 8) {
            EXPECT_EQ(map->bitmapPlaceData->bitmaps[0].pixels,
                      (std::vector<uint32_t>{0x11223344, 0xFFFFFFFF, 0, 1}));
        }

        const amf::Bytes written = amf::toBytes(*map);
        // Two marker bytes, one length byte and the 23 characters of the class name come first.
        // The version takes bytes 26 to 29, with the lowest byte last.
        EXPECT_EQ(written[29], 8);  // the version, which follows the class name
        // Whatever version was read, the rewritten map must survive another round without a
        // change.
        EXPECT_EQ(amf::toBytes(*readMap(written)), written);
    }
}

TEST_F(MapFile, ReadingMovesTheGridToTheOrigin) {
    MapDefinition map = fullMap();
    // The map that was never moved, after one round of reading and writing, is what the moved map
    // has to match.
    const amf::Bytes same = amf::toBytes(*readMap(amf::toBytes(map)));
    const auto move = [](int& x, int& y) {
        x += 10;
        y += 20;
    };
    move(map.dimensions->gridStartX, map.dimensions->gridStartY);
    // The battlefield grows by the same amounts, so the grid still fits. Reading has to take them
    // off again.
    move(map.dimensions->physicalWidth, map.dimensions->physicalHeight);
    move(map.placements[0]->x, map.placements[0]->y);
    // The outline was at 100, 40, and its points are relative to that, so only the position moves.
    map.pseudoPolygons[0]._setPosition(110, 60);
    // A pixel coordinate that the reader forgot to shift would differ by 10 or 20 and show up in
    // the comparison. Grid coordinates stay as they are.
    for (const auto& position : map.positions) {
        move(position->basePosition._x, position->basePosition._y);
        move(position->portals[0]->position._x, position->portals[0]->position._y);
        move(position->portals[0]->buttonPosition._x, position->portals[0]->buttonPosition._y);
        move(position->finishPlaces[0]->finishAnimPoint._x, position->finishPlaces[0]->finishAnimPoint._y);
    }
    EXPECT_EQ(amf::toBytes(*readMap(amf::toBytes(map))), same);
}

TEST_F(MapFile, InvalidMapsAreRefused) {
    // Some values are derived from the cell size of 35 pixels: 35001 is one more than 1000 cells,
    // and 12 * 35 = 420 is the first pixel behind the 12 columns.
    const std::pair<const char*, void (*)(MapDefinition&)> cases[] = {
        {"too many columns", [](MapDefinition& map) { map.dimensions->gridWidth = 1001; }},
        {"no rows", [](MapDefinition& map) { map.dimensions->gridHeight = 0; }},
        {"too many pixels", [](MapDefinition& map) { map.dimensions->physicalHeight = 35001; }},
        {"no pixels", [](MapDefinition& map) { map.dimensions->physicalWidth = 0; }},
        {"the grid is outside the battlefield",
         [](MapDefinition& map) { map.dimensions->gridStartX = 12 * 35; }},
        {"a negative width", [](MapDefinition& map) { map.dimensions->physicalWidth = -1; }},
        {"too many stored columns", [](MapDefinition& map) { map.tiles.resize(1001); }},
        {"too many stored rows", [](MapDefinition& map) { map.tiles[3].resize(1001, map.tiles[3][0]); }},
        {"a missing tile", [](MapDefinition& map) { map.tiles[3][3] = nullptr; }},
        {"a permission for one player only",
         [](MapDefinition& map) { map.tiles[3][3]->groundWaypoint.pop_back(); }},
        {"no portal", [](MapDefinition& map) { map.positions[1]->portals.clear(); }},
        {"only one start position", [](MapDefinition& map) { map.positions.pop_back(); }},
        {"a portal outside the grid",
         [](MapDefinition& map) { map.positions[1]->portals[0]->firstGridTile._y = 7; }},
        {"a finish place outside the grid",
         [](MapDefinition& map) { map.positions[0]->finishPlaces[0]->gridCoordinate._x = -1; }},
        // A small file can contain huge pictures, because empty pictures compress well.
        {"too large pictures",
         [](MapDefinition& map) {
             // The existing picture stays and four are added. Each has 262144 pixels of 4 bytes,
             // so together they take 4 MiB, plus the 32 bytes of the first.
             map.bitmapPlaceData->bitmaps.resize(5, {0, 0, false, 1, std::vector<uint32_t>(1 << 18)});
         }},
    };
    for (const auto& [name, damage] : cases) {
        MapDefinition map = fullMap();
        // Shows that the map was readable before the damage, so the exception below has no other
        // cause.
        ASSERT_NO_THROW(readMap(amf::toBytes(map)));
        damage(map);
        // Written outside EXPECT_THROW, because writing has to succeed even with a null tile. Only
        // reading may refuse the map.
        const amf::Bytes file = amf::toBytes(map);
        EXPECT_THROW(readMap(file), DataError) << name;
    }
}

// A damaged file must either be refused with a DataError, or give a map that works.
TEST_F(MapFile, DamagedMapsAreRefusedOrUsable) {
    const long before = peakMegabytes();
    Random random;
    IGuiNotifier notifier;
    // Version 1 is included because it stores the positions in a different form.
    for (const amf::Bytes& valid : {amf::toBytes(fullMap()), OldFile(1).out.bytes()}) {
        // Cuts the file at every possible length. No part at the end is optional, so even the loss
        // of one byte must be noticed.
        for (size_t size = 0; size < valid.size(); ++size)
            ASSERT_THROW(readMap(std::span(valid).first(size)), DataError) << size;

        int readable = 0;
        for (int i = 0; i < 8000; ++i) {
            amf::Bytes file = valid;
            for (int changes = random.between(1, 4); changes > 0; --changes) {
                // Leaves room for the up to four bytes that are changed from here.
                const int place = random.between(0, static_cast<int>(file.size()) - 4);
                const uint32_t value = random.next();
                // One file gets one kind of damage. Bytes of 0xFF turn a whole number into -1,
                // bytes of 1 turn it into 16843009, a huge count, and the third kind is random.
                for (int byte = random.between(0, 3); byte >= 0; --byte)
                    file[place + byte] = static_cast<uint8_t>(i % 3 == 0   ? 0xFF
                                                              : i % 3 == 1 ? 1
                                                                           : value >> 8 * byte);
            }
            try {
                // Creating the logic belongs to the attempt, so it may still refuse the map with a
                // DataError. Other exceptions make the test fail.
                MapLogic map(readMap(file));
                map._setNotifier(notifier);
                // The old map has a single cell, so this position can lie outside the grid and
                // must be handled as well.
                map._isItBlocking({5, 3}, 1);
                map._tileFilled({5, 3});
                ++readable;
            } catch (const DataError&) {
            }
        }
        // If nearly all files were refused or nearly all accepted, the damage would test only one
        // of the two outcomes.
        EXPECT_GT(readable, 500);
        EXPECT_LT(readable, 7500);
    }
    // A damaged count must not make the reader reserve memory for elements that the file doesn't
    // contain.
    EXPECT_LT(peakMegabytes() - before, MAX_MEMORY);
}
