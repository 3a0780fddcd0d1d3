#pragma once

#include <string>

namespace qor {

// Returns a hash of the maps, the balance values and the rules. Players can only play together if it is
// equal, else their simulations would differ.
std::string hashOfGameData();

}  // namespace qor
