#include "tools/drive/contrast.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>

#include "display/bitmap.h"
#include "display/text_field.h"

namespace qor {
namespace {

// Veils over the whole screen, maybe without its bar, hide what lies below them.
bool veils(const DisplayObject& object, const Stage& stage) {
    if (!dynamic_cast<const FilledRectangle*>(&object)) return false;
    const double width = stage.stageWidth(), height = stage.stageHeight();
    const Rectangle area = intersection(object.toRoot()(object.localBounds()), {0, 0, width, height});
    return area.width * area.height > 0.9 * width * height;
}

void collect(const Container& from, const Stage& stage, std::vector<TextField*>& texts) {
    for (DisplayObject* const child : from.children()) {
        if (!child->visible || child->alpha < 0.1) continue;
        if (veils(*child, stage)) texts.clear();
        if (auto* const text = dynamic_cast<TextField*>(child)) texts.push_back(text);
        if (auto* const inner = dynamic_cast<Container*>(child)) collect(*inner, stage, texts);
    }
}

// How bright the eye finds a colour, from 0 to 1.
double brightness(uint32_t color) {
    const auto part = [&](int shift) {
        const double value = (color >> shift & 0xFF) / 255.0;
        return value <= 0.04045 ? value / 12.92 : std::pow((value + 0.055) / 1.055, 2.4);
    };
    return 0.2126 * part(16) + 0.7152 * part(8) + 0.0722 * part(0);
}

}  // namespace

std::string weakTexts(Stage& stage, SoftwareRenderer& screen, double least) {
    std::vector<TextField*> texts;
    collect(stage, stage, texts);
    screen.draw();
    const BitmapData with = screen.pixels();
    for (TextField* const text : texts) text->visible = false;
    screen.draw();
    const BitmapData without = screen.pixels();
    for (TextField* const text : texts) text->visible = true;

    std::string weak;
    const Rectangle view = {0, 0, double(with.width()), double(with.height())};
    for (TextField* const text : texts) {
        const Rectangle area = intersection(view, text->toRoot()(text->localBounds()));
        std::vector<double> contrasts;  // of all pixels that the letters change
        for (int y = int(area.y); y < int(area.y + area.height); ++y)
            for (int x = int(area.x); x < int(area.x + area.width); ++x) {
                if (with.pixel(x, y) == without.pixel(x, y)) continue;
                const double a = brightness(with.pixel(x, y)), b = brightness(without.pixel(x, y));
                contrasts.push_back((std::max(a, b) + 0.05) / (std::min(a, b) + 0.05));
            }
        if (contrasts.size() < 8) continue;  // hidden, or blank
        // The edges of letters are pale; what counts are their strokes.
        const auto stroke = contrasts.end() - 1 - long(contrasts.size() / 8);
        std::nth_element(contrasts.begin(), stroke, contrasts.end());
        if (*stroke < least) weak += fmt::format("{:.1f}  {}\n", *stroke, text->text());
    }
    return weak;
}

}  // namespace qor
