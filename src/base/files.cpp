/*
 * Reads and writes whole files and finds the folders that the program uses. The paths of data,
 * assets and other programs start from binFolder(), the folder of the running executable.
 * dataFolder() and assetsFolder() work out their path once and keep it for later calls.
 */
#include "base/files.h"

#include <cstdlib>
#include <filesystem>
#include <fstream>

#include "base/errors.h"

namespace qor {
namespace {

std::filesystem::path binFolder() {
    std::error_code none;
    return std::filesystem::read_symlink("/proc/self/exe", none).parent_path();
}

}  // namespace

std::vector<uint8_t> readFile(const std::string& path) {
    std::ifstream file(path, std::ios::binary | std::ios::ate);
    // The file was opened at its end, so the position is its size; -1 marks a file that didn't
    // open.
    const std::streamoff size = file ? std::streamoff{file.tellg()} : -1;
    if (size < 0 || std::filesystem::is_directory(path)) throw DataError(path + " can't be read");
    std::vector<uint8_t> bytes(static_cast<size_t>(size));
    file.seekg(0);
    if (!file.read(reinterpret_cast<char*>(bytes.data()), size)) throw DataError(path + " can't be read");
    return bytes;
}

std::string readTextFile(const std::string& path) {
    const std::vector<uint8_t> bytes = readFile(path);
    return {bytes.begin(), bytes.end()};
}

void writeFile(const std::string& path, std::string_view content) {
    std::ofstream file(path + ".new", std::ios::binary);
    file << content;
    // Closing flushes the buffer, so a full disk is noticed by the check below, before the old
    // file is replaced.
    file.close();
    if (!file) throw DataError(path + " can't be written");
    std::filesystem::rename(path + ".new", path);
}

std::string userDataFolder(const std::string& program) {
    const char *const data = std::getenv("XDG_DATA_HOME"), *const home = std::getenv("HOME");
    // A relative XDG_DATA_HOME is ignored, as the XDG standard demands.
    if (data && data[0] == '/') return std::string(data) + "/" + program;
    return home && *home ? std::string(home) + "/.local/share/" + program : std::string();
}

const std::string& dataFolder() {
    static const std::string folder = binFolder().parent_path() / "data";
    return folder;
}

const std::string& assetsFolder() {
    // If this throws, the static stays uninitialised and the next call checks again.
    static const std::string folder = [] {
        const auto place = binFolder().parent_path() / "assets";
        if (!std::filesystem::exists(place)) throw DataError(place.string() + " is missing");
        return place;
    }();
    return folder;
}

std::string programPath(const std::string& name) { return binFolder() / name; }

}  // namespace qor
