/*
 * Registers font files with Fontconfig and creates the Pango font map and context that texts
 * share. Both are created by the first loadFonts() call and then kept, while later calls only add
 * fonts. newFont() loads the fonts if needed, checks the family name and falls back to PLAIN_FONT.
 */
#include "display/fonts.h"

#include <fontconfig/fontconfig.h>
#include <pango/pangofc-fontmap.h>

#include <algorithm>
#include <filesystem>
#include <set>
#include <vector>

#include "base/files.h"
#include "base/log.h"

namespace qor {
namespace {

constexpr Logger logger("display.Fonts");

struct Fonts {
    PangoFontMap* map = nullptr;
    PangoContext* context = nullptr;
    std::set<std::string, std::less<>> missing;
};

Fonts& fonts() {
    static Fonts all;
    return all;
}

// Needs a loaded font map. The name must match exactly, including upper and lower case.
bool exists(std::string_view family) {
    PangoFontFamily** families = nullptr;
    int count = 0;
    pango_font_map_list_families(fonts().map, &families, &count);
    const bool found = std::any_of(families, families + count, [&](PangoFontFamily* each) {
        return family == pango_font_family_get_name(each);
    });
    // Only the array belongs to the caller; the families in it belong to Pango.
    g_free(families);
    return found;
}

}  // namespace

void loadFonts(const std::string& folder) {
    std::vector<std::string> files;
    // With an error code, a folder that can't be opened gives an empty range instead of an
    // exception, and the error is logged below.
    std::error_code none;
    for (const auto& entry : std::filesystem::directory_iterator(folder, none))
        if (entry.path().extension() == ".ttf" || entry.path().extension() == ".otf")
            files.push_back(entry.path().string());
    if (files.empty()) logger.error("there are no fonts in {}", folder);
    // Directories are listed in no particular order, so sorting makes the order of loading
    // predictable.
    std::sort(files.begin(), files.end());
    for (const std::string& file : files)
        if (!FcConfigAppFontAddFile(nullptr, reinterpret_cast<const FcChar8*>(file.c_str())))
            logger.error("font {} can't be read", file);

    Fonts& all = fonts();
    if (all.map) {
        // An existing font map doesn't notice new files by itself. The context stays the same, so
        // pointers to it remain valid.
        pango_fc_font_map_config_changed(PANGO_FC_FONT_MAP(all.map));
        return;
    }
    all.map = pango_cairo_font_map_new();
    // At 72 dots per inch, one point is one pixel.
    pango_cairo_font_map_set_resolution(PANGO_CAIRO_FONT_MAP(all.map), 72);
    all.context = pango_font_map_create_context(all.map);
    // These options keep the layout of text the same at every scale and on every desktop.
    cairo_font_options_t* const options = cairo_font_options_create();
    cairo_font_options_set_antialias(options, CAIRO_ANTIALIAS_GRAY);
    cairo_font_options_set_hint_style(options, CAIRO_HINT_STYLE_SLIGHT);
    // Without this, glyph widths would be rounded to whole pixels, and the error would differ with
    // the scale.
    cairo_font_options_set_hint_metrics(options, CAIRO_HINT_METRICS_OFF);
    pango_cairo_context_set_font_options(all.context, options);
    cairo_font_options_destroy(options);
    pango_context_set_round_glyph_positions(all.context, false);
}

PangoContext* fontContext() {
    // loadFonts() creates a context even if the folder has no fonts, so this happens only once.
    if (!fonts().context) loadFonts(assetsFolder() + "/fonts");
    return fonts().context;
}

PangoFontDescription* newFont(std::string_view family, double size) {
    fontContext();
    std::string name(family);
    if (!exists(family)) {
        // insert() reports true only for a new name, so each missing family is logged once.
        if (fonts().missing.insert(name).second) logger.error("there is no font \"{}\"", family);
        name = PLAIN_FONT;
    }
    PangoFontDescription* const font = pango_font_description_new();
    pango_font_description_set_family(font, name.c_str());
    // This compares the name after the fallback, so PLAIN_FONT doesn't become bold when
    // DISPLAY_FONT is missing.
    if (name == DISPLAY_FONT)
        pango_font_description_set_weight(font, PANGO_WEIGHT_BOLD);  // the regular weight is too thin to read
    // Pango counts in units of 1/1024 pixel, so size 20 becomes 20480.
    pango_font_description_set_absolute_size(font, size * PANGO_SCALE);
    return font;
}

}  // namespace qor
