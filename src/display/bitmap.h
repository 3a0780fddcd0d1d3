#pragma once

#include "display/painter.h"

namespace qor {

// Shows pixels, or one part of them.
class Bitmap : public DisplayObject {
public:
    explicit Bitmap(std::shared_ptr<const BitmapData> shown = nullptr) : pixels(std::move(shown)) {}

    std::shared_ptr<const BitmapData> pixels;
    std::optional<PixelRect> part;
    bool smooth = false;  // when scaled or turned
    bool snap = true;     // to whole pixels, when only moved

    Rectangle content() const override {
        if (!pixels) return {};
        return (part ? *part : pixels->area()).size();
    }
    void paint(Painter& painter, const Brush& brush) const override {
        if (pixels) painter.picture(*pixels, part ? *part : pixels->area(), brush, {}, smooth, snap);
    }
};

// Shows a sheet, or one part of it.
class Picture : public DisplayObject {
public:
    explicit Picture(std::shared_ptr<const Sheet> shown = nullptr) : sheet(std::move(shown)) {}

    std::shared_ptr<const Sheet> sheet;
    std::optional<PixelRect> part;

    Rectangle content() const override { return sheet ? shown().size() : Rectangle{}; }
    void paint(Painter& painter, const Brush& brush) const override {
        if (sheet) painter.picture(*sheet, shown(), brush, {}, true);
    }

private:
    PixelRect shown() const { return part ? *part : sheet->area(); }
};

// A rectangle of one colour, ARGB.
class Box : public DisplayObject {
public:
    Box(double width, double height, uint32_t fill) : area{0, 0, width, height}, color(fill) {}
    explicit Box(uint32_t fill);  // over the whole screen

    Rectangle area;
    uint32_t color;

    Rectangle content() const override { return area; }
    void paint(Painter& painter, const Brush& brush) const override;
};

}  // namespace qor
