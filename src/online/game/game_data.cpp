#include "online/game/game_data.h"

#include <fmt/format.h>

#include <filesystem>
#include <set>

#include "base/files.h"

namespace qor {

std::string hashOfGameData() {
    std::set<std::string> files;
    for (const char* folder : {"/config", "/maps"})
        for (const auto& file : std::filesystem::directory_iterator(dataFolder() + folder))
            files.insert(file.path());

    uint64_t hash = 0xCBF29CE484222325;
    for (const std::string& file : files)
        for (const uint8_t byte : readFile(file)) hash = (hash ^ byte) * 0x100000001B3;
    return fmt::format("{:016x}", hash);
}

}  // namespace qor
