#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace qor {

// These functions throw DataError if the file can't be read.
std::vector<uint8_t> readFile(const std::string& path);
std::string readTextFile(const std::string& path);

// Replaces the file atomically. If writing fails, keeps the old file and throws DataError.
void writeFile(const std::string& path, std::string_view content);

// Returns the folder where `program` stores data of the current user, usually ~/.local/share/PROGRAM. Empty
// if the user has no home folder.
std::string userDataFolder(const std::string& program);

// These folders are next to the folder of the running program.
const std::string& dataFolder();    // maps, pictures and settings from the build
const std::string& assetsFolder();  // fonts, sounds and drawings; throws DataError if the folder is missing

// Returns the path of the program `name`, which is in the same folder as the running program.
std::string programPath(const std::string& name);

}  // namespace qor
