#pragma once

#include <string>

#include "display/software_renderer.h"

namespace qor {

// Lists the texts on the screen whose contrast ratio with their background is below `minimum`, one per line
// with its ratio. Most people need 4.5.
std::string lowContrastTexts(Stage& stage, SoftwareRenderer& screen, double minimum);

}  // namespace qor
