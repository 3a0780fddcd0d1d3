#pragma once

#include <string>

namespace qor {

// Of the maps, the balance and the rules. Where it differs, two players would fight two battles.
std::string hashOfGameData();

}  // namespace qor
