#pragma once

#include <string>
#include <typeindex>

namespace qor {

// Returns the name of a type as in the source code, without "qor::".
std::string typeName(std::type_index type);

}  // namespace qor
