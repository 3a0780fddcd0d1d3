#pragma once

#include <span>

#include "stage/pictures/render_prototype.h"

namespace qor {

// Changes of the colours, one after another, then a blur.
struct PictureFilter {
    std::vector<ColorMatrix> colors;
    double blur = 0;
    int passes = 0;

    void applyTo(BitmapData& bitmap) const;
};

namespace FilterMetod {
PictureFilter _getColor(uint32_t color);    // for panels that are laid over a picture by Blend::multiply
PictureFilter _getColorAG(uint32_t color);  // by Blend::overlay
PictureFilter _getContrast(double percent);
PictureFilter _getSaturation(double percent);  // -100: grey
}  // namespace FilterMetod

// What makes the layers of a picture, or of the marks on the ground, again and again.
extern const PictureFilter SHADOW_LAND, SHADOW_AIR, SLOW_FADE;

// One layer of a picture: a symbol, whose frames become the picture's.
struct RenderParameter {
    std::string symbol;
    PictureFilter filter = {};
    Blend blend = Blend::normal;
};

// Draws the frames of a picture, in the density of sheets, with the symbols' origin at that point. What lies
// beyond the size is cut off. Symbols with fewer frames stay at their last one.
std::vector<BitmapData> drawFrames(std::span<const RenderParameter> layers, IntPoint size, int frames,
                                   Point origin = {});

// Packs them for being shown.
std::shared_ptr<const RenderPrototype> makePrototype(std::string name, const std::vector<BitmapData>& frames);
// The frames on a sheet of that size, each where the prototype has it; in the density that they have.
std::shared_ptr<BitmapData> packed(const RenderPrototype& render, IntPoint sheet,
                                   const std::vector<BitmapData>& frames);

}  // namespace qor
