#pragma once

#include <string_view>

namespace qor {

// Returns the program's memory in mebibytes, without memory that it shares with other programs.
double privateMemory();

// Logs a warning with `note` if the program uses more than 210 MiB.
void _logSystemMemory(std::string_view note);

}  // namespace qor
