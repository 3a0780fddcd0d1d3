/*
 * Fetches a list of maps from a web server, then each map file it names, and makes them the
 * multiplayer maps. loadExternalMaps splits the address, downloads and parses the list, and for
 * each entry checks its texts, downloads the map file and checks the battlefield's size. Results
 * gather in local containers and reach _setAllMaps in one call at the end. An error in any entry
 * therefore throws before the maps in use have been touched.
 */
#include "online/external_maps.h"

#include <glib.h>

#include <algorithm>
#include <cstdlib>
#include <map>
#include <regex>
#include <set>

#include "base/number.h"
#include "campaign/map_files.h"
#include "online/network.h"
#include "world/map/map_definition.h"

namespace qor {

const char* const DEFAULT_MAP_LIST = QOR_MAPS;

namespace {

constexpr size_t MAX_LIST_SIZE = 64 << 10, MAX_MAP_SIZE = 1 << 20;  // bytes
constexpr size_t MAX_MAPS = 100;
// Drawing a larger battlefield fails, or takes so long that the opponent's game assumes that the player has
// left.
constexpr int MAX_SIDE = 16000;                                    // pixels
// This limit applies together with MAX_SIDE: a battlefield 16000 pixels wide may be at most 500
// high.
constexpr double MAX_AREA = 8'000'000;                             // square pixels
constexpr size_t MAX_NAME_SIZE = 100, MAX_DESCRIPTION_SIZE = 500;  // bytes

// Turns the asynchronous request into a blocking one by waiting on the network until the callback
// has stored a status. The callback writes to this function's local variables, so the loop must
// not end before it has run.
amf::Bytes download(Network& network, const std::string& path, size_t maxSize) {
    std::optional<int> result;
    amf::Bytes file;
    network.get(path, [&](int status, amf::Bytes body) {
        result = status;
        file = std::move(body);
    });
    while (!result) network.wait(1000);
    if (*result != 200) throw DataError(path + " can't be downloaded");
    if (file.size() > maxSize) throw DataError(path + " is too large");
    return file;
}

// Reads the XML list of maps. For each map, stores the texts of its elements by element name.
class MapList {
public:
    using Texts = std::map<std::string, std::string>;

    explicit MapList(const amf::Bytes& document) {
        // GLib keeps a pointer to this table instead of a copy, so it must outlive the parser. It
        // is declared first and thus destroyed last.
        const GMarkupParser calls{&MapList::begin, &MapList::end, &MapList::text, nullptr, nullptr};
        // Without the flag, CDATA sections would go to the passthrough callback, which is null
        // here, and their text would be lost.
        const std::unique_ptr<GMarkupParseContext, decltype(&g_markup_parse_context_free)> parser(
            g_markup_parse_context_new(&calls, G_MARKUP_TREAT_CDATA_AS_TEXT, this, nullptr),
            g_markup_parse_context_free);
        std::string_view text(reinterpret_cast<const char*>(document.data()), document.size());
        // GLib's parser expects markup at the start and would reject a file that begins with this
        // mark.
        constexpr std::string_view BYTE_ORDER_MARK = "\xEF\xBB\xBF";
        if (text.starts_with(BYTE_ORDER_MARK)) text.remove_prefix(BYTE_ORDER_MARK.size());
        // The first call accepts an incomplete document. Only the second one notices that an
        // element is still open, as in a truncated file, or that the document is empty.
        if (!g_markup_parse_context_parse(parser.get(), text.data(), static_cast<gssize>(text.size()),
                                          nullptr) ||
            !g_markup_parse_context_end_parse(parser.get(), nullptr))
            throw DataError("the list of maps isn't a valid XML document");
    }

    std::vector<Texts> maps;

private:
    static void begin(GMarkupParseContext*, const char* element, const char**, const char**, void* self,
                      GError**) {
        MapList& list = *static_cast<MapList*>(self);
        list.m_path.push_back(element);
        // Depth 2 is a child of the root element, whose own name doesn't matter.
        if (list.m_path.size() == 2 && list.m_path[1] == "map") list.maps.emplace_back();
    }
    // GLib reports an end tag that doesn't match as an error, so each call here removes the name
    // that begin() added.
    static void end(GMarkupParseContext*, const char*, void* self, GError**) {
        static_cast<MapList*>(self)->m_path.pop_back();
    }
    // One element's text can arrive in several pieces, for example around a comment, so they are
    // appended. White space between elements comes at depth 1 or 2 and is ignored. At depth 3,
    // begin() has already added the entry that back() returns.
    static void text(GMarkupParseContext*, const char* text, size_t size, void* self, GError**) {
        MapList& list = *static_cast<MapList*>(self);
        if (list.m_path.size() == 3 && list.m_path[1] == "map")
            list.maps.back()[list.m_path[2]].append(text, size);
    }

    std::vector<std::string> m_path;  // names of the open XML elements, the outermost first
};

std::string trimmed(const std::string& text) {
    constexpr const char* WHITE_SPACE = " \t\r\n";
    const size_t begin = text.find_first_not_of(WHITE_SPACE);
    return begin == std::string::npos ? ""
                                      : text.substr(begin, text.find_last_not_of(WHITE_SPACE) + 1 - begin);
}

// A missing element reads as an empty text, because operator[] inserts one. A missing id thus
// becomes 0, and a missing mapDefUrl fails the path check below.
std::shared_ptr<MapVO> readEntry(MapList::Texts& texts) {
    for (auto& [element, text] : texts) text = trimmed(text);
    const auto map = std::make_shared<MapVO>();
    map->_id = toInt32(std::strtod(texts["id"].c_str(), nullptr));  // 0 if invalid
    map->_title = texts["name"];
    map->_description = texts["description"];
    map->_urlMapDef = texts["mapDefUrl"];
    map->_graphicsDataAlias = "config.maps.multiplayer.M_Map_default";
    map->_mapRenderName = MapVO::GENERATE_MAP_CONST;
    map->_mapRenderIconId = MapVO::NO_ICON;
    if (map->_title.size() > MAX_NAME_SIZE || map->_description.size() > MAX_DESCRIPTION_SIZE)
        throw DataError("a map's name or description is too long");
    // Names can't contain dots or be empty, so "north/new_land.mapDef" matches, but "../a.mapDef",
    // "/a.mapDef" and a full URL don't. The length is tested first, which keeps long texts away
    // from the expression.
    static const std::regex RELATIVE_PATH("([A-Za-z0-9_-]+/)*[A-Za-z0-9_-]+[.]mapDef");
    if (map->_urlMapDef.size() > MAX_NAME_SIZE || !std::regex_match(map->_urlMapDef, RELATIVE_PATH))
        throw DataError("the list names '" + map->_urlMapDef.substr(0, MAX_NAME_SIZE) +
                        "', which isn't the path of a map file below its folder");
    return map;
}

}  // namespace

void loadExternalMaps(const std::string& list) {
    std::smatch parts;
    if (!std::regex_match(list, parts, std::regex("(https://[^/#]+)(/[^#]*/|/)([^/#]*)(#.*)?")))
        throw ArgumentError("'" + list +
                            "' isn't a map list's address, such as https://example.org/maps.xml");
    const std::string folder = parts[2];
    Network network(parts[1].str() + "/" + parts[4].str());
    MapList mapList(download(network, folder + parts[3].str(), MAX_LIST_SIZE));
    if (mapList.maps.size() > MAX_MAPS) throw DataError("the list has too many maps");

    std::vector<std::shared_ptr<MapVO>> maps;
    MapFiles files;
    // Starting with RandomMap's id keeps the list from using it for a map of its own.
    std::set<int> ids{RandomMap::ID};
    for (MapList::Texts& texts : mapList.maps) {
        const auto& map = maps.emplace_back(readEntry(texts));
        if (!ids.insert(map->_id).second) throw DataError("two maps of the list have the same id");
        const std::string path = folder + map->_urlMapDef;
        const amf::Bytes file = download(network, path, MAX_MAP_SIZE);
        // Use the whole URL, because the path alone could be that of one of the game's own files.
        map->_urlMapDef = parts[1].str() + path;
        // Adds the file's path to any error, so that the message tells which of the maps is
        // invalid.
        try {
            const auto definition = readMap(file);
            const double width = definition->dimensions->physicalWidth;
            const double height = definition->dimensions->physicalHeight;
            if (std::max(width, height) > MAX_SIDE || width * height > MAX_AREA)
                throw DataError("the battlefield is too large");
            // Without a file name, the game paints the map's background instead of loading a picture.
            definition->mapFileName.clear();
            // Stores the changed definition, not the downloaded bytes, under the same URL that the
            // map's entry now holds.
            files[map->_urlMapDef] = amf::toBytes(*definition);
        } catch (const DataError& error) {
            throw DataError(path + ": " + error.what());
        }
    }
    _setAllMaps(std::move(maps), std::move(files));
}

}  // namespace qor
