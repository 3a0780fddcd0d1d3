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

const char* const EXTERNAL_MAPS = QOR_MAPS;

namespace {

constexpr size_t LONGEST_LIST = 64 << 10, LARGEST_MAP = 1 << 20, MOST_MAPS = 100;  // bytes; maps
// Larger grounds can't be painted, or only in so long a time that others take the player for gone.
constexpr int LONGEST_SIDE = 16000;           // pixels
constexpr double LARGEST_GROUND = 8'000'000;  // square pixels
constexpr size_t LONGEST_NAME = 100, LONGEST_DESCRIPTION = 500;

amf::Bytes fetch(Network& network, const std::string& path, size_t largest) {
    std::optional<int> answered;
    amf::Bytes file;
    network.get(path, [&](int status, amf::Bytes body) {
        answered = status;
        file = std::move(body);
    });
    while (!answered) network.wait(1000);
    if (*answered != 200) throw DataError(path + " can't be had");
    if (file.size() > largest) throw DataError(path + " is too large");
    return file;
}

// The texts of each map, by the names of their elements.
class MapList {
public:
    using Texts = std::map<std::string, std::string>;

    explicit MapList(const amf::Bytes& document) {
        const GMarkupParser calls{&MapList::begin, &MapList::end, &MapList::text, nullptr, nullptr};
        const std::unique_ptr<GMarkupParseContext, decltype(&g_markup_parse_context_free)> parser(
            g_markup_parse_context_new(&calls, G_MARKUP_TREAT_CDATA_AS_TEXT, this, nullptr),
            g_markup_parse_context_free);
        std::string_view text(reinterpret_cast<const char*>(document.data()), document.size());
        constexpr std::string_view BYTE_ORDER_MARK = "\xEF\xBB\xBF";  // some editors write it
        if (text.starts_with(BYTE_ORDER_MARK)) text.remove_prefix(BYTE_ORDER_MARK.size());
        if (!g_markup_parse_context_parse(parser.get(), text.data(), static_cast<gssize>(text.size()),
                                          nullptr) ||
            !g_markup_parse_context_end_parse(parser.get(), nullptr))
            throw DataError("the list of maps is no XML document");
    }

    std::vector<Texts> maps;

private:
    static void begin(GMarkupParseContext*, const char* element, const char**, const char**, void* self,
                      GError**) {
        MapList& list = *static_cast<MapList*>(self);
        list.m_path.push_back(element);
        if (list.m_path.size() == 2 && list.m_path[1] == "map") list.maps.emplace_back();
    }
    static void end(GMarkupParseContext*, const char*, void* self, GError**) {
        static_cast<MapList*>(self)->m_path.pop_back();
    }
    static void text(GMarkupParseContext*, const char* text, size_t size, void* self, GError**) {
        MapList& list = *static_cast<MapList*>(self);
        if (list.m_path.size() == 3 && list.m_path[1] == "map")
            list.maps.back()[list.m_path[2]].append(text, size);
    }

    std::vector<std::string> m_path;  // of elements, from the outermost on
};

// Many an editor puts a text on lines of its own.
std::string trimmed(const std::string& text) {
    constexpr const char* BLANKS = " \t\r\n";
    const size_t begin = text.find_first_not_of(BLANKS);
    return begin == std::string::npos ? "" : text.substr(begin, text.find_last_not_of(BLANKS) + 1 - begin);
}

std::shared_ptr<MapVO> mapOf(MapList::Texts& texts) {
    for (auto& [element, text] : texts) text = trimmed(text);
    const auto map = std::make_shared<MapVO>();
    map->_id = toInt32(std::strtod(texts["id"].c_str(), nullptr));  // no number: 0
    map->_title = texts["name"];
    map->_description = texts["description"];
    map->_urlMapDef = texts["mapDefUrl"];
    map->_graphicsDataAlias = "config.maps.multiplayer.M_Map_default";
    map->_mapRenderName = MapVO::GENERATE_MAP_CONST;
    map->_mapRenderIconId = MapVO::NO_ICON;
    if (map->_title.size() > LONGEST_NAME || map->_description.size() > LONGEST_DESCRIPTION)
        throw DataError("a map of the list says too much");
    static const std::regex BELOW("([A-Za-z0-9_-]+/)*[A-Za-z0-9_-]+[.]mapDef");
    if (map->_urlMapDef.size() > LONGEST_NAME || !std::regex_match(map->_urlMapDef, BELOW))
        throw DataError("the list names '" + map->_urlMapDef.substr(0, LONGEST_NAME) +
                        "', which is no map's place beside it");
    return map;
}

}  // namespace

void loadExternalMaps(const std::string& list) {
    std::smatch parts;
    if (!std::regex_match(list, parts, std::regex("(https://[^/#]+)(/[^#]*/|/)([^/#]*)(#.*)?")))
        throw ArgumentError("'" + list + "' is no list's address, such as https://example.org/maps.xml");
    const std::string folder = parts[2];
    Network network(parts[1].str() + "/" + parts[4].str());
    MapList read(fetch(network, folder + parts[3].str(), LONGEST_LIST));
    if (read.maps.size() > MOST_MAPS) throw DataError("the list has too many maps");

    std::vector<std::shared_ptr<MapVO>> maps;
    MapFiles files;
    std::set<int> ids{RandomMap::ID};
    for (MapList::Texts& texts : read.maps) {
        const auto& map = maps.emplace_back(mapOf(texts));
        if (!ids.insert(map->_id).second) throw DataError("two maps of the list have the same id");
        const std::string place = folder + map->_urlMapDef;
        const amf::Bytes file = fetch(network, place, LARGEST_MAP);
        map->_urlMapDef = parts[1].str() + place;  // no map of the game's own has such a name
        try {
            const auto definition = readMap(file);
            const double width = definition->dimensions->physicalWidth;
            const double height = definition->dimensions->physicalHeight;
            if (std::max(width, height) > LONGEST_SIDE || width * height > LARGEST_GROUND)
                throw DataError("the battlefield is too large");
            definition->mapFileName.clear();  // it may be that of a map with another ground
            files[map->_urlMapDef] = amf::toBytes(*definition);
        } catch (const DataError& error) {
            throw DataError(place + ": " + error.what());
        }
    }
    _setAllMaps(std::move(maps), std::move(files));
}

}  // namespace qor
