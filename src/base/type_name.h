#pragma once

#include <string>
#include <typeindex>

namespace qor {

// As it stands in the source, for messages.
std::string typeName(std::type_index type);

}  // namespace qor
