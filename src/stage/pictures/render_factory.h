#pragma once

#include <span>

#include "stage/pictures/render_prototype.h"

namespace qor {

// Applies colour matrices in their order, then a blur.
struct PictureFilter {
    std::vector<ColorMatrix> colors;
    double blur = 0;  // pixels of the layout
    int passes = 0;   // of the blur; 0: no blur

    void applyTo(BitmapData& bitmap) const;
};

namespace FilterMetod {
// _getColor and _getColorAG give panels a player's colour. The panels are then drawn over a unit's picture.
PictureFilter _getColor(uint32_t color);       // for Blend::multiply
PictureFilter _getColorAG(uint32_t color);     // for Blend::overlay
PictureFilter _getContrast(double percent);    // 0: unchanged
PictureFilter _getSaturation(double percent);  // 0: unchanged, -100: grey
}  // namespace FilterMetod

// SHADOW_LAND and SHADOW_AIR turn a drawing into its shadow. SLOW_FADE makes scorch marks fade a little.
extern const PictureFilter SHADOW_LAND, SHADOW_AIR, SLOW_FADE;

// One layer of a picture that is made from the frames of a symbol.
struct RenderParameter {
    std::string symbol;
    PictureFilter filter = {};
    Blend blend = Blend::normal;
};

// Draws the frames of a picture by drawing its layers over each other, in the resolution of Sheet::density().
// The symbols' origin lies at `origin`. Parts outside `size` are cut off. Symbols with fewer frames repeat
// their last one.
std::vector<BitmapData> drawFrames(std::span<const RenderParameter> layers, IntPoint size, int frames,
                                   Point origin = {});

// Packs the frames into a sheet without their transparent margins.
std::shared_ptr<const RenderPrototype> makePrototype(std::string name, const std::vector<BitmapData>& frames);
// Copies the frames to the places that the prototype gives them on a sheet of size `sheet`. If the frames
// have double resolution, the returned sheet has it too.
std::shared_ptr<BitmapData> packFrames(const RenderPrototype& render, IntPoint sheet,
                                       const std::vector<BitmapData>& frames);

}  // namespace qor
