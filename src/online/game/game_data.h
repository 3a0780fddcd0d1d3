#pragma once

#include <string>

namespace qor {

// Returns a hash of the maps, balance values and rules. Players can only play together if their hashes are
// equal.
std::string hashOfGameData();

}  // namespace qor
