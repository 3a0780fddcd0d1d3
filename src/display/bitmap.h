#pragma once

#include "display/painter.h"

namespace qor {

// Shows a bitmap, or only its part `sourceRect`.
class Bitmap : public DisplayObject {
public:
    explicit Bitmap(std::shared_ptr<const BitmapData> shown = nullptr) : pixels(std::move(shown)) {}

    std::shared_ptr<const BitmapData> pixels;
    std::optional<PixelRect> sourceRect;
    bool smooth = false;       // interpolate if the bitmap is scaled or rotated
    bool snapToPixels = true;  // draw at whole pixels if the bitmap is neither scaled nor rotated

    Rectangle localBounds() const override {
        if (!pixels) return {};
        return (sourceRect ? *sourceRect : pixels->area()).size();
    }
    void paint(Painter& painter, const RenderState& state) const override {
        if (pixels)
            painter.drawPicture(*pixels, sourceRect ? *sourceRect : pixels->area(), state, {}, smooth,
                                snapToPixels);
    }
};

// Shows a Sheet (a picture loaded when first drawn), or only its part `sourceRect`.
class SheetBitmap : public DisplayObject {
public:
    explicit SheetBitmap(std::shared_ptr<const Sheet> shown = nullptr) : sheet(std::move(shown)) {}

    std::shared_ptr<const Sheet> sheet;
    std::optional<PixelRect> sourceRect;

    Rectangle localBounds() const override { return sheet ? shown().size() : Rectangle{}; }
    void paint(Painter& painter, const RenderState& state) const override {
        if (sheet) painter.drawPicture(*sheet, shown(), state, {}, true);
    }

private:
    PixelRect shown() const { return sourceRect ? *sourceRect : sheet->area(); }
};

// A rectangle of one ARGB colour.
class FilledRectangle : public DisplayObject {
public:
    FilledRectangle(double width, double height, uint32_t fill) : area{0, 0, width, height}, color(fill) {}
    explicit FilledRectangle(uint32_t fill);  // covers the whole screen

    Rectangle area;
    uint32_t color;

    Rectangle localBounds() const override { return area; }
    void paint(Painter& painter, const RenderState& state) const override;
};

}  // namespace qor
