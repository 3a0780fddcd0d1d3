#pragma once

#include <pango/pangocairo.h>

#include <string>
#include <string_view>

namespace qor {

// The game brings its own fonts, so text looks the same on every machine.
constexpr const char* DISPLAY_FONT = "Orbitron";
constexpr const char* PLAIN_FONT = "DejaVu Sans";

// Loads all fonts of a folder and logs files that can't be read. The game's own fonts are loaded
// automatically when the first text is created.
void loadFonts(const std::string& folder);

PangoContext* fontContext();

// The size is in pixels. If the font doesn't exist, this logs an error once and returns PLAIN_FONT. The
// caller owns the result.
PangoFontDescription* newFont(std::string_view family, double size);

}  // namespace qor
