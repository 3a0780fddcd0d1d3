#include "online/external_maps.h"

#include <gtest/gtest.h>

#include <numeric>

#include "base/errors.h"
#include "campaign/map_files.h"
#include "display/software_renderer.h"
#include "online/crooked_server.h"
#include "online/game/game_data.h"
#include "stage/gstage.h"
#include "world/map/map_definition.h"

namespace qor {
namespace {

struct ExternalMapsTest : testing::Test {
    ExternalMapsTest() {
        server.talk = [this](CrookedServer::Line& line, const std::string& request) {
            const std::string path = request.substr(4, request.find(' ', 4) - 4);
            const std::string body = path == "/testers/list.xml"          ? list
                                     : path == "/testers/new/land.mapDef" ? map
                                                                          : "";
            boost::system::error_code error;
            asio::write(line,
                        asio::buffer("HTTP/1.1 " + std::string(body.empty() ? "404 No" : "200 OK") +
                                     "\r\nConnection: close\r\nContent-Length: " +
                                     std::to_string(body.size()) + "\r\n\r\n" + body),
                        error);
        };
        const size_t mark = server.address.find("/#");
        address = server.address.substr(0, mark) + "/testers/list.xml" + server.address.substr(mark + 1);
    }
    ~ExternalMapsTest() override { _setAllMaps({}); }

    static std::string entry(const std::string& id, const std::string& file) {
        return "<map><name>\n    New &amp; <![CDATA[old]]></name><id>" + id + "</id><mapDefUrl>\n    " +
               file + "\n</mapDefUrl></map>";
    }

    // A small map that the game has never seen, though it bears the name of one of its own.
    enum Middle { OPEN, ROCK, RAISED };
    void loadLand(Middle middle) {
        registerMapAliases();
        MapDefinition land;
        land.mapFileName = "m_map_01_ZoziVirare";
        land._generateDefaultMapy(columns, rows);
        land.tileAt(MIDDLE)->walkable = middle != ROCK;
        if (middle == RAISED)
            for (const char* const range : {"max_range", "min_range"})
                land.tileAt(MIDDLE)->buildBonuses.push_back(std::make_shared<BonusPlacerPair>(range, 35));
        for (int side = 0; side < 2; ++side) {
            const auto& position = land.positions.emplace_back(std::make_shared<PositionDefinition>());
            position->portals = {std::make_shared<PortalDefinition>()};
            position->finishPlaces = {std::make_shared<FinishPlace>()};
        }
        const amf::Bytes file = amf::toBytes(land);
        map.assign(file.begin(), file.end());
        list = "\xEF\xBB\xBF<maps>" + entry(" 100\n", "new/land.mapDef") + "</maps>";
        loadExternalMaps(address);
    }
    // What one sees there of the loaded one.
    static std::vector<uint32_t> middleOfLand() {
        const auto land = readMap(readMapFile(multiplayerMaps().front()->_urlMapDef));
        RenderManager pictures;
        Gstage field(pictures, {land->dimensions->physicalWidth, land->dimensions->physicalHeight},
                     Quality());
        field._setMap(*land);
        Stage stage(MapConfig::TILE_WIDTH, MapConfig::TILE_WIDTH);
        field.moveTo(IntPoint{-MIDDLE._x * MapConfig::TILE_WIDTH, -MIDDLE._y * MapConfig::TILE_WIDTH});
        stage.add(field);
        SoftwareRenderer screen(stage);
        screen.draw();
        const BitmapData& pixels = screen.pixels();
        return {pixels.row(0), pixels.row(pixels.height())};
    }
    static constexpr GridPoint MIDDLE{6, 8};

    int columns = 12, rows = 16;
    std::string list, map, address;
    CrookedServer server;
};

TEST_F(ExternalMapsTest, PeopleMeetOnThem) {
    const std::string before = hashOfGameData();
    loadLand(OPEN);
    ASSERT_EQ(multiplayerMaps().size(), 1u);
    const auto added = _getMapVOById(100);
    EXPECT_EQ(added, multiplayerMaps().front());
    EXPECT_EQ(added->_title, "New & old");
    EXPECT_NE(_getMapVOById(1), nullptr) << "levels need it";
    EXPECT_NE(hashOfGameData(), before) << "others play on other maps";
}

TEST_F(ExternalMapsTest, TheirRocksAndRaisedPlacesAreSeen) {
    loadLand(OPEN);
    const std::vector<uint32_t> open = middleOfLand();
    for (const Middle middle : {ROCK, RAISED}) {
        loadLand(middle);
        const std::vector<uint32_t> other = middleOfLand();
        EXPECT_GT(std::inner_product(open.begin(), open.end(), other.begin(), size_t{0}, std::plus(),
                                     std::not_equal_to()),
                  open.size() / 2)
            << middle;
    }
}

// The sanitizers watch.
TEST_F(ExternalMapsTest, HighGroundIsPainted) {
    rows = 60;
    loadLand(ROCK);
    EXPECT_FALSE(middleOfLand().empty());
}

TEST_F(ExternalMapsTest, GroundThatIsTooLargeIsRefused) {
    columns = 400;
    EXPECT_NO_THROW(loadLand(OPEN));
    columns = 500;
    EXPECT_THROW(loadLand(OPEN), DataError);
}

TEST_F(ExternalMapsTest, NothingStrangeComesIn) {
    map = "no map";
    for (const std::string& strange :
         {std::string(), std::string("<maps>"), "<maps>" + entry("1", "new/land.mapDef") + "</maps>",
          "<maps>" + entry("1", "missing.mapDef") + "</maps>",
          "<maps>" + entry("1", "../land.mapDef") + "</maps>",
          "<maps>" + entry("1", "https://example.org/land.mapDef") + "</maps>",
          "<maps>" + entry("1", std::string(70000, 'x')) + "</maps>"}) {
        list = strange;
        EXPECT_THROW(loadExternalMaps(address), DataError) << strange.substr(0, 200);
    }
    EXPECT_THROW(loadExternalMaps("http://example.org/list.xml"), ArgumentError);
    EXPECT_GT(multiplayerMaps().size(), 1u);
}

}  // namespace
}  // namespace qor
