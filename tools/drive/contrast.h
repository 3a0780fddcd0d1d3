#pragma once

#include <string>

#include "display/software_renderer.h"

namespace qor {

// The texts on the screen that stand out from their ground by less than `least` to 1, one a line, with how
// much they do; 4.5 is what most eyes need.
std::string weakTexts(Stage& stage, SoftwareRenderer& screen, double least);

}  // namespace qor
