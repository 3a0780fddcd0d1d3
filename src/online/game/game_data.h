#pragma once

#include <string>

namespace qor {

// Of the maps and the balance. Where it differs, two players would fight two battles.
std::string hashOfGameData();

}  // namespace qor
