#pragma once

#include <string>
#include <typeindex>

namespace qor {

// Returns the name of a C++ type as the source code writes it, without "qor::".
std::string typeName(std::type_index type);

}  // namespace qor
