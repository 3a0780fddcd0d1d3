/*
 * Turns layered drawings into the frames of a picture and packs them into a sheet. drawFrames
 * renders each layer, filters it and blends it onto the frame. makePrototype then finds the
 * visible part of each frame with contentOf, assigns it a place on the sheet, and lets packFrames
 * copy the pixels. The filters are lists of colour matrices with four rows (red, green, blue,
 * alpha) of five numbers: four factors and an offset on the scale from 0 to 255.
 */
#include "stage/pictures/render_factory.h"

#include <cmath>

#include "base/errors.h"
#include "display/symbol.h"

namespace qor {
namespace {

// Weights of the colour channels in the luminance.
constexpr float RED = 0.212671f, GREEN = 0.71516f, BLUE = 0.072169f;
// A single wider frame still fits, because makePrototype uses the widest frame as the minimum row
// width.
constexpr double MAX_ROW_WIDTH = 2048;  // maximum width of a row of frames on a sheet, in pixels

ColorMatrix scaled(const std::array<float, 3>& factors, const std::array<float, 3>& offsets) {
    return {factors[0], 0, 0,          0, offsets[0], 0, factors[1], 0, 0, offsets[1],
            0,          0, factors[2], 0, offsets[2], 0, 0,          0, 1, 0};
}

std::array<float, 3> channels(uint32_t color) {
    return {static_cast<float>(color >> 16 & 255), static_cast<float>(color >> 8 & 255),
            static_cast<float>(color & 255)};
}

// The offset keeps the middle value 128 fixed while other values move away from it. For 100
// percent, k is 2 and the offset -128, so 100 becomes 72 and 128 stays 128.
ColorMatrix contrast(double percent) {
    const auto k = static_cast<float>(1 + percent / 100);
    const float offset = 128 * (1 - k);
    return scaled({k, k, k}, {offset, offset, offset});
}

// The three weights add up to 1, so each row does too, and greys stay unchanged at any percentage.
// At -100, k is 0 and all three rows yield the same luminance.
ColorMatrix saturation(double percent) {
    const auto k = static_cast<float>(1 + percent / 100);
    const float r = (1 - k) * RED, g = (1 - k) * GREEN, b = (1 - k) * BLUE;
    return {r + k, g, b, 0, 0, r, g + k, b, 0, 0, r, g, b + k, 0, 0, 0, 0, 0, 1, 0};
}

// Makes every pixel black and multiplies its alpha by `alpha`.
constexpr ColorMatrix silhouette(float alpha) {
    return {0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, alpha, 0};
}

// Subtracts `alpha` (0 to 255) from the alpha of every pixel.
constexpr ColorMatrix fade(float alpha) {
    ColorMatrix matrix = IDENTITY_COLOR_MATRIX;
    // Index 19 is the last number of the alpha row, its offset.
    matrix[19] = -alpha;
    return matrix;
}

// Returns the bounding box of all visible pixels; empty if there are none.
PixelRect contentOf(const BitmapData& frame) {
    // Starts inside out, so that the first visible row replaces all four edges. If there is no
    // such row, the area stays empty.
    PixelRect area{frame.width(), frame.height(), 0, 0};
    for (int y = 0; y < frame.height(); ++y) {
        const uint32_t* row = frame.row(y);
        int left = 0, right = frame.width();
        while (left < right && row[left] == 0) ++left;
        // Past this check the row has a visible pixel, so the search from the right needs no
        // bound. With pixels in columns 3 to 6, left is 3 and right is 7.
        if (left == right) continue;
        while (row[right - 1] == 0) --right;
        area = {std::min(area.left, left), std::min(area.top, y), std::max(area.right, right), y + 1};
    }
    return area.empty() ? PixelRect{} : area;
}

}  // namespace

const PictureFilter SHADOW_LAND{{silhouette(0.6f)}, 1.5, 2}, SHADOW_AIR{{silhouette(0.5f)}, 3, 2},
    SLOW_FADE{{fade(2)}};

void PictureFilter::applyTo(BitmapData& bitmap) const {
    for (const ColorMatrix& matrix : colors) bitmap.apply(matrix);
    if (passes > 0) bitmap.blur(blur * Sheet::density(), blur * Sheet::density(), passes);
}

// Keeps 30% of the picture and adds the whole colour, then strengthens the result. A channel of
// 200 with a colour value of 100 gives 60 + 100 = 160, which the contrast turns into 192 before
// the saturation mixes the channels.
PictureFilter FilterMetod::_getColor(uint32_t color) {
    constexpr float STRENGTH = 0.3f;
    return {{scaled({STRENGTH, STRENGTH, STRENGTH}, channels(color)), contrast(100), saturation(100)}};
}

// Computes factor * (value + 50), so that black also takes on some colour: for a colour channel of
// 128, 0 becomes about 25 and 255 about 153.
PictureFilter FilterMetod::_getColorAG(uint32_t color) {
    std::array<float, 3> factors = channels(color), offsets;
    for (int i = 0; i < 3; ++i) {
        factors[i] /= 255;
        offsets[i] = 50 * factors[i];
    }
    return {{scaled(factors, offsets)}};
}

PictureFilter FilterMetod::_getContrast(double percent) { return {{contrast(percent)}}; }
PictureFilter FilterMetod::_getSaturation(double percent) { return {{saturation(percent)}}; }

std::vector<BitmapData> drawFrames(std::span<const RenderParameter> layers, IntPoint size, int frames,
                                   Point origin) {
    std::vector<Own<Clip>> clips;
    for (const RenderParameter& layer : layers) clips.push_back(makeSymbol(layer.symbol));
    const int density = Sheet::density();
    size = {size._x * density, size._y * density};
    std::vector<BitmapData> drawn;
    drawn.reserve(frames);
    for (int i = 1; i <= frames; ++i) {
        BitmapData& frame = drawn.emplace_back(size._x, size._y);
        for (size_t k = 0; k < clips.size(); ++k) {
            clips[k]->showFrame(i);
            // Each layer gets its own bitmap, so that its filter doesn't change the layers below
            // it.
            BitmapData layer(size._x, size._y);
            layer.draw(*clips[k],
                       Matrix::scaling(density, density) * Matrix::translation(origin.x, origin.y));
            layers[k].filter.applyTo(layer);
            frame.draw(layer, {}, layers[k].blend);
        }
    }
    return drawn;
}

std::shared_ptr<const RenderPrototype> makePrototype(std::string name,
                                                     const std::vector<BitmapData>& frames) {
    if (frames.empty()) throw ArgumentError("a picture without frames: " + name);
    std::vector<PixelRect> contents;
    int widest = 1;
    double area = 0;
    for (const BitmapData& frame : frames) {
        const PixelRect content = contents.emplace_back(contentOf(frame));
        widest = std::max(widest, content.width());
        area += static_cast<double>(content.width()) * content.height();
    }

    // Pack the frames in rows, so that the sheet becomes about square.
    const int rowWidth = std::max(widest, static_cast<int>(std::min(std::sqrt(area) * 1.1, MAX_ROW_WIDTH)));
    auto prototype = std::make_shared<RenderPrototype>();
    int x = 0, y = 0, rowHeight = 1, width = 1;
    for (const PixelRect& content : contents) {
        // Example: four frames with 100 x 100 visible pixels have an area of 40000, so rowWidth is
        // 200 * 1.1 = 220. The third frame would reach 300 and starts a new row at y = 100, which
        // gives a sheet of 200 x 200. A frame at x = 0 always fits.
        if (x + content.width() > rowWidth) {
            x = 0;
            y += rowHeight;
            rowHeight = 1;
        }
        prototype->_frames.push_back(
            {{x, y, x + content.width(), y + content.height()}, {content.left, content.top}});
        x += content.width();
        width = std::max(width, x);
        rowHeight = std::max(rowHeight, content.height());
    }

    prototype->_name = std::move(name);
    prototype->_sizeOfRender = {frames[0].width(), frames[0].height()};
    // packFrames reads _frames and _sizeOfRender, so both must be set by now. As the size comes
    // from the first frame itself, the density works out as 1 here.
    prototype->sheet = std::make_shared<Sheet>(packFrames(*prototype, {width, y + rowHeight}, frames));
    return prototype;
}

std::shared_ptr<BitmapData> packFrames(const RenderPrototype& render, IntPoint size,
                                       const std::vector<BitmapData>& frames) {
    const int density = frames[0].width() / render._sizeOfRender._x;
    const auto sheet = std::make_shared<BitmapData>(size._x * density, size._y * density);
    for (size_t i = 0; i < frames.size(); ++i) {
        const auto& [sheetArea, offset] = render._frames[i];
        // `sheetArea` gives the size, `offset` the position in the full frame. With density 2,
        // sheetArea {30, 0, 50, 10} and offset (4, 6), the pixels {8, 12, 48, 32} are copied to
        // (60, 0).
        const PixelRect from = {offset._x * density, offset._y * density,
                                (offset._x + sheetArea.width()) * density,
                                (offset._y + sheetArea.height()) * density};
        sheet->copy(frames[i], from, {sheetArea.left * density, sheetArea.top * density});
    }
    return sheet;
}

}  // namespace qor
