#include "tools/drive/contrast.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>

#include "display/bitmap.h"
#include "display/text_field.h"

namespace qor {
namespace {

// A box that covers more than 90 % of the screen is a shade, which darkens the texts behind it on purpose.
bool coversScreen(const DisplayObject& object, const Stage& stage) {
    if (!dynamic_cast<const FilledRectangle*>(&object)) return false;
    const double width = stage.stageWidth(), height = stage.stageHeight();
    const Rectangle area = intersection(object.toRoot()(object.localBounds()), {0, 0, width, height});
    return area.width * area.height > 0.9 * width * height;
}

void collect(const Container& from, const Stage& stage, std::vector<TextField*>& texts) {
    for (DisplayObject* const child : from.children()) {
        if (!child->visible || child->alpha < 0.1) continue;
        if (coversScreen(*child, stage)) texts.clear();
        if (auto* const text = dynamic_cast<TextField*>(child)) texts.push_back(text);
        if (auto* const inner = dynamic_cast<Container*>(child)) collect(*inner, stage, texts);
    }
}

// Returns the relative luminance of a colour, from 0 to 1.
double luminance(uint32_t color) {
    const auto part = [&](int shift) {
        const double value = (color >> shift & 0xFF) / 255.0;
        return value <= 0.04045 ? value / 12.92 : std::pow((value + 0.055) / 1.055, 2.4);
    };
    return 0.2126 * part(16) + 0.7152 * part(8) + 0.0722 * part(0);
}

}  // namespace

std::string lowContrastTexts(Stage& stage, SoftwareRenderer& screen, double minimum) {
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
        std::vector<double> contrasts;  // of each pixel that the text changes
        for (int y = int(area.y); y < int(area.y + area.height); ++y)
            for (int x = int(area.x); x < int(area.x + area.width); ++x) {
                if (with.pixel(x, y) == without.pixel(x, y)) continue;
                const double a = luminance(with.pixel(x, y)), b = luminance(without.pixel(x, y));
                contrasts.push_back((std::max(a, b) + 0.05) / (std::min(a, b) + 0.05));
            }
        if (contrasts.size() < 8) continue;  // the text is hidden or empty
        // Use a high percentile, because the blurred edges of letters have less contrast than their strokes.
        const auto stroke = contrasts.end() - 1 - long(contrasts.size() / 8);
        std::nth_element(contrasts.begin(), stroke, contrasts.end());
        if (*stroke < minimum) weak += fmt::format("{:.1f}  {}\n", *stroke, text->text());
    }
    return weak;
}

}  // namespace qor
