#pragma once

#include <pango/pangocairo.h>

#include <string>
#include <string_view>

namespace qor {

constexpr const char* DISPLAY_FONT = "Orbitron";
constexpr const char* PLAIN_FONT = "DejaVu Sans";

// Loads all fonts of a folder. The game's own fonts are loaded when the first text is created.
void loadFonts(const std::string& folder);

PangoContext* fontContext();

// Returns a font that the caller must free with pango_font_description_free(), or PLAIN_FONT if the font
// doesn't exist. `size` is in pixels.
PangoFontDescription* newFont(std::string_view family, double size);

}  // namespace qor
