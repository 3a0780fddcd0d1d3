#include "online/game/game_data.h"

#include <fmt/format.h>

#include <filesystem>
#include <set>

#include "base/files.h"
#include "campaign/map_files.h"

namespace qor {

std::string hashOfGameData() {
    std::set<std::string> files{dataFolder() + "/rules"};
    for (const auto& file : std::filesystem::directory_iterator(dataFolder() + "/config"))
        files.insert(file.path());

    uint64_t hash = 0xCBF29CE484222325;
    const auto add = [&hash](const std::vector<uint8_t>& file) {
        for (const uint8_t byte : file) hash = (hash ^ byte) * 0x100000001B3;
    };
    for (const std::string& file : files) add(readFile(file));
    // Hash only the maps in use, because the folder may still contain old ones.
    for (const auto& map : allMaps())
        if (!map->_urlMapDef.empty()) add(readMapFile(map->_urlMapDef));
    return fmt::format("{:016x}", hash);
}

}  // namespace qor
