#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace qor {

// These functions throw DataError with the file's name if it can't be read.
std::vector<uint8_t> readFile(const std::string& path);
std::string readTextFile(const std::string& path);

// Replaces the file atomically. If writing fails, for example because the disk is full, the old file is kept
// and DataError is thrown.
void writeFile(const std::string& path, std::string_view content);

// Returns the folder for the program's data of this user, according to the XDG specification. Empty if the
// user has no home folder.
std::string userDataFolder(const std::string& program);

// Both folders are next to the folder of the running program.
const std::string& dataFolder();    // files that the build has converted
const std::string& assetsFolder();  // drawings, fonts, sounds; throws DataError if the folder is missing

// Returns the path of another program in the folder of the running program.
std::string programPath(const std::string& name);

}  // namespace qor
