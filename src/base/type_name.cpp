/*
 * Demangles type names, falling back to the raw name on failure; the demangled buffer is
 * malloc'ed, hence free().
 */
#include "base/type_name.h"

#include <cxxabi.h>

#include <cstdlib>

namespace qor {

std::string typeName(std::type_index type) {
    char* const readable = abi::__cxa_demangle(type.name(), nullptr, nullptr, nullptr);
    std::string text = readable ? readable : type.name();
    std::free(readable);
    if (text.starts_with("qor::")) text.erase(0, 5);
    return text;
}

}  // namespace qor
