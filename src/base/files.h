#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace qor {

// The whole file. Throws DataError with its name when it can't be read.
std::vector<uint8_t> readFile(const std::string& path);
std::string readTextFile(const std::string& path);

// As a whole: until all is written, or where the disk is full, the one before stays. Throws DataError then.
void writeFile(const std::string& path, std::string_view content);

// Where a program keeps what is its user's, by the desktop's rules. Empty: he has no home.
std::string personalFolder(const std::string& program);

// Where the game's files lie, from wherever the program is started: beside the program's own folder. The data
// are baked; the assets (drawings, fonts, sounds) are read as they were made, or else a DataError
// names the missing folder.
const std::string& dataFolder();
const std::string& assetsFolder();

// Another program of the same build.
std::string programBeside(const std::string& name);

}  // namespace qor
