#include "base/files.h"

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <iterator>

#include "base/errors.h"

namespace qor {

std::vector<uint8_t> readFile(const std::string& path) {
    std::ifstream file(path, std::ios::binary);
    std::vector<uint8_t> bytes((std::istreambuf_iterator<char>(file)), {});
    if (!file || file.bad()) throw DataError(path + " can't be read");
    return bytes;
}

const std::string& dataFolder() {
    static const std::string folder = [] {
        if (const char* given = std::getenv("QOR_DATA")) return std::string(given);
        std::error_code none;
        const auto program = std::filesystem::read_symlink("/proc/self/exe", none);
        return (program.parent_path().parent_path() / "data").string();
    }();
    return folder;
}

}  // namespace qor
