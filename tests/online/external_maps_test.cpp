#include "online/external_maps.h"

#include <gtest/gtest.h>

#include "base/errors.h"
#include "campaign/map_files.h"
#include "online/crooked_server.h"
#include "online/game/game_data.h"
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
        return "<map><name>New &amp; old</name><id>" + id + "</id><mapDefUrl>" + file + "</mapDefUrl></map>";
    }

    std::string list, map, address;
    CrookedServer server;
};

TEST_F(ExternalMapsTest, PeopleMeetOnThem) {
    const std::vector<uint8_t> file = readMapFile(multiplayerMaps().front()->_urlMapDef);
    const std::string before = hashOfGameData();
    map.assign(file.begin(), file.end());
    list = "<maps>" + entry("100", "new/land.mapDef") + "</maps>";
    loadExternalMaps(address);
    ASSERT_EQ(multiplayerMaps().size(), 1u);
    const auto added = _getMapVOById(100);
    EXPECT_EQ(added, multiplayerMaps().front());
    EXPECT_EQ(added->_title, "New & old");
    EXPECT_EQ(readMap(readMapFile(added->_urlMapDef))->mapFileName, "");
    EXPECT_NE(_getMapVOById(1), nullptr) << "levels need it";
    EXPECT_NE(hashOfGameData(), before) << "others play on other maps";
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
