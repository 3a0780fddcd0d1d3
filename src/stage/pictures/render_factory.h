#pragma once

#include <span>

#include "stage/pictures/render_prototype.h"

namespace qor {

// Applies colour matrices in their order, then a blur.
struct PictureFilter {
    std::vector<ColorMatrix> colors;
    double blur = 0;  // size of the box blur in pixels; doubled if pictures have double resolution
    int passes = 0;   // how often the blur is applied

    void applyTo(BitmapData& bitmap) const;
};

namespace FilterMetod {
// These filters give a picture the player's colour. Draw the result of _getColor with Blend::multiply, and
// that of _getColorAG with Blend::overlay.
PictureFilter _getColor(uint32_t color);
PictureFilter _getColorAG(uint32_t color);
PictureFilter _getContrast(double percent);    // 0: unchanged
PictureFilter _getSaturation(double percent);  // 0: unchanged, -100: grey
}  // namespace FilterMetod

// SHADOW_LAND and SHADOW_AIR turn a drawing into its shadow. SLOW_FADE makes scorch marks a little paler.
extern const PictureFilter SHADOW_LAND, SHADOW_AIR, SLOW_FADE;

// One layer of a picture. `symbol` names a drawing with one or more frames.
struct RenderParameter {
    std::string symbol;
    PictureFilter filter = {};
    Blend blend = Blend::normal;
};

// Draws the frames of a picture, with all layers on top of each other. Anything outside `size` is cut off.
// `origin` is the point of the frame at which the drawings' origins are placed. A drawing with fewer than
// `frames` frames keeps showing its last frame.
std::vector<BitmapData> drawFrames(std::span<const RenderParameter> layers, IntPoint size, int frames,
                                   Point origin = {});

// Packs the frames into one sheet, without their transparent margins.
std::shared_ptr<const RenderPrototype> makePrototype(std::string name, const std::vector<BitmapData>& frames);
// Creates a sheet and copies each frame to its `sheetArea`, which must already be set in `render`. `sheet` is
// the sheet's size in normal resolution. If the frames have double resolution, so has the sheet.
std::shared_ptr<BitmapData> packFrames(const RenderPrototype& render, IntPoint sheet,
                                       const std::vector<BitmapData>& frames);

}  // namespace qor
