#pragma once

#include <string_view>

namespace qor {

// What the program holds for itself, in mebibytes.
double privateMemory();

// A warning in the log when the program holds more memory for itself than small machines can spare. The note
// says when that was.
void _logSystemMemory(std::string_view note);

}  // namespace qor
