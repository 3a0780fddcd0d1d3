/*
 * Loads lists of maps and the map files they name from a local TLS server, and checks which are
 * accepted and how a new map is drawn. The fixture's server answers from list and map, so a test
 * changes these texts and loads again. loadNewMap builds a valid map and its list, and drawMiddle
 * renders one tile of the map that was loaded last. The loaded maps are kept outside the fixture,
 * which is why it resets them when it ends.
 */
#include "online/external_maps.h"

#include <gtest/gtest.h>

#include <numeric>

#include "base/errors.h"
#include "campaign/map_files.h"
#include "display/software_renderer.h"
#include "online/fake_server.h"
#include "online/game/game_data.h"
#include "stage/gstage.h"
#include "world/map/map_definition.h"

namespace qor {
namespace {

struct ExternalMapsTest : testing::Test {
    ExternalMapsTest() {
        server.respond = [this](FakeServer::TlsStream& stream, const std::string& request) {
            // Takes the path from a line such as "GET /testers/list.xml HTTP/1.1": it starts after
            // the four characters of "GET " and ends before the next space. Unknown paths give an
            // empty body and thus status 404.
            const std::string path = request.substr(4, request.find(' ', 4) - 4);
            const std::string body = path == "/testers/list.xml"          ? list
                                     : path == "/testers/new/land.mapDef" ? map
                                                                          : "";
            boost::system::error_code error;
            asio::write(stream,
                        asio::buffer("HTTP/1.1 " + std::string(body.empty() ? "404 No" : "200 OK") +
                                     "\r\nConnection: close\r\nContent-Length: " +
                                     std::to_string(body.size()) + "\r\n\r\n" + body),
                        error);
        };
        const size_t mark = server.address.find("/#");
        address = server.address.substr(0, mark) + "/testers/list.xml" + server.address.substr(mark + 1);
    }
    ~ExternalMapsTest() override { _setAllMaps({}); }

    // The line breaks, the entity and the CDATA section are there on purpose: a reader must join
    // and trim them to "New & old".
    static std::string entry(const std::string& id, const std::string& file) {
        return "<map><name>\n    New &amp; <![CDATA[old]]></name><id>" + id + "</id><mapDefUrl>\n    " +
               file + "\n</mapDefUrl></map>";
    }

    enum Middle { OPEN, ROCK, RAISED };  // the tile in the middle of the map
    // Loads a small new map, which has the file name of one of the game's maps.
    void loadNewMap(Middle middle) {
        registerMapAliases();
        MapDefinition definition;
        definition.mapFileName = "m_map_01_ZoziVirare";
        definition._generateDefaultMapy(columns, rows);
        // Set for each kind of map, so ROCK differs from OPEN only in this flag and RAISED only in
        // the bonuses added below.
        definition.tileAt(MIDDLE)->walkable = middle != ROCK;
        if (middle == RAISED)
            for (const char* const range : {"max_range", "min_range"})
                definition.tileAt(MIDDLE)->buildBonuses.push_back(
                    std::make_shared<BonusPlacerPair>(range, 35));
        // Gives both sides a portal and a finish, so that the map is complete enough to be
        // accepted.
        for (int side = 0; side < 2; ++side) {
            const auto& position = definition.positions.emplace_back(std::make_shared<PositionDefinition>());
            position->portals = {std::make_shared<PortalDefinition>()};
            position->finishPlaces = {std::make_shared<FinishPlace>()};
        }
        const amf::Bytes file = amf::toBytes(definition);
        map.assign(file.begin(), file.end());
        // The list starts with a UTF-8 byte order mark and its id is surrounded by white space;
        // neither may disturb the reader. The file is named relative to the list, so it is
        // requested as /testers/new/land.mapDef.
        list = "\xEF\xBB\xBF<maps>" + entry(" 100\n", "new/land.mapDef") + "</maps>";
        loadExternalMaps(address);
    }
    // Returns the pixels at the middle of the loaded map.
    static std::vector<uint32_t> drawMiddle() {
        const auto definition = readMap(readMapFile(multiplayerMaps().front()->_urlMapDef));
        RenderManager pictures;
        Gstage field(pictures,
                     {definition->dimensions->physicalWidth, definition->dimensions->physicalHeight},
                     Quality());
        field._setMap(*definition);
        Stage stage(MapConfig::TILE_WIDTH, MapConfig::TILE_WIDTH);
        // The stage is only one tile large. Moving the field 6 tiles to the left and 8 up puts
        // MIDDLE exactly into it.
        field.moveTo(IntPoint{-MIDDLE._x * MapConfig::TILE_WIDTH, -MIDDLE._y * MapConfig::TILE_WIDTH});
        stage.add(field);
        SoftwareRenderer screen(stage);
        screen.draw();
        const BitmapData& pixels = screen.pixels();
        // Copies all rows, from the start of the first one to the end of the last one, because
        // screen is gone after the return.
        return {pixels.row(0), pixels.row(pixels.height())};
    }
    // Must lie inside the map, so columns and rows can't be smaller than 7 and 9.
    static constexpr GridPoint MIDDLE{6, 8};

    int columns = 12, rows = 16;
    std::string list, map, address;
    FakeServer server;
};

TEST_F(ExternalMapsTest, MultiplayerGamesUseTheMapsOfAnExternalList) {
    const std::string before = hashOfGameData();
    loadNewMap(OPEN);
    ASSERT_EQ(multiplayerMaps().size(), 1u);
    const auto added = _getMapVOById(100);
    EXPECT_EQ(added, multiplayerMaps().front());
    EXPECT_EQ(added->_title, "New & old");
    EXPECT_NE(_getMapVOById(1), nullptr) << "levels still need this map";
    EXPECT_NE(hashOfGameData(), before) << "players with different maps can't play together";
}

TEST_F(ExternalMapsTest, RocksAndRaisedTilesOfNewMapsAreDrawn) {
    loadNewMap(OPEN);
    const std::vector<uint32_t> open = drawMiddle();
    for (const Middle middle : {ROCK, RAISED}) {
        loadNewMap(middle);
        const std::vector<uint32_t> other = drawMiddle();
        // Counts the pixels that differ from the open tile. More than half of them must, so a
        // small change at an edge isn't enough.
        EXPECT_GT(std::inner_product(open.begin(), open.end(), other.begin(), size_t{0}, std::plus(),
                                     std::not_equal_to()),
                  open.size() / 2)
            << middle;
    }
}

// Needs a build with sanitizers, which detect pixels that are drawn outside the bitmap.
TEST_F(ExternalMapsTest, MapsHigherThanTheScreenAreDrawn) {
    rows = 60;
    loadNewMap(ROCK);
    EXPECT_FALSE(drawMiddle().empty());
}

TEST_F(ExternalMapsTest, TooLargeMapsAreRefused) {
    // With 16 rows these are 6400 tiles, which are still accepted, while the 8000 tiles of 500
    // columns are refused.
    columns = 400;
    EXPECT_NO_THROW(loadNewMap(OPEN));
    columns = 500;
    EXPECT_THROW(loadNewMap(OPEN), DataError);
}

TEST_F(ExternalMapsTest, InvalidListsAndMapFilesAreRefused) {
    // A well-formed list that leads to this text must fail too. The other lists are empty,
    // unclosed, or name a missing file, a folder above, another host or an overlong path.
    map = "not a map";
    for (const std::string& invalid :
         {std::string(), std::string("<maps>"), "<maps>" + entry("1", "new/land.mapDef") + "</maps>",
          "<maps>" + entry("1", "missing.mapDef") + "</maps>",
          "<maps>" + entry("1", "../land.mapDef") + "</maps>",
          "<maps>" + entry("1", "https://example.org/land.mapDef") + "</maps>",
          "<maps>" + entry("1", std::string(70000, 'x')) + "</maps>"}) {
        list = invalid;
        EXPECT_THROW(loadExternalMaps(address), DataError) << invalid.substr(0, 200);
    }
    EXPECT_THROW(loadExternalMaps("http://example.org/list.xml"), ArgumentError);
    // The failed attempts must leave the game's own maps in place.
    EXPECT_GT(multiplayerMaps().size(), 1u);
}

}  // namespace
}  // namespace qor
