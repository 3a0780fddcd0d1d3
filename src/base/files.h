#pragma once

#include <cstdint>
#include <string>
#include <vector>

namespace qor {

// The whole file. Throws DataError with its name when it can't be read.
std::vector<uint8_t> readFile(const std::string& path);
std::string readTextFile(const std::string& path);

// Where the game's data lie: beside the folder of the program, or where QOR_DATA says.
const std::string& dataFolder();

}  // namespace qor
