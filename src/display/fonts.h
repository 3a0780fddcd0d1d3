#pragma once

#include <pango/pangocairo.h>

#include <string>
#include <string_view>

namespace qor {

// The game's typefaces, which come with it: text is the same on every machine.
constexpr const char* DISPLAY_FONT = "Orbitron";
constexpr const char* PLAIN_FONT = "DejaVu Sans";

// Reads all font files of a folder; by itself the first text reads those of the game. Files that are no fonts
// are logged.
void loadFonts(const std::string& folder);

// For laying text out.
PangoContext* fontContext();

// A typeface that isn't there is logged once and replaced by the plain one. The size is in pixels.
PangoFontDescription* newFont(std::string_view family, double size);

}  // namespace qor
