#pragma once

#include <string_view>

namespace qor {

// Returns how much memory the program uses, without pages that it shares with other programs. In mebibytes.
double privateMemory();

// Logs a warning if the program uses more than 210 MiB. The message contains `note`, which should tell what
// the program was doing.
void _logSystemMemory(std::string_view note);

}  // namespace qor
