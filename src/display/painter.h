#pragma once

#include "display/display_object.h"
#include "display/draw_list.h"
#include "display/sheet.h"

namespace qor {

// The graphics state that a container passes on to its children.
struct RenderState {
    Matrix matrix;
    ColorTransform tint;
    PixelRect clip;
    Blend blend = Blend::normal;
    bool smooth = false;  // interpolate between pixels
};

// Converts display objects to a frame's list of pictures.
class Painter {
public:
    explicit Painter(DrawList& list) : m_list(list) {}

    void draw(const DisplayObject& object, const RenderState& parentState);
    // Draws an object without its own position, scale, alpha and mask.
    void drawContent(const DisplayObject& object, const RenderState& state) { object.paint(*this, state); }

    // `local` converts coordinates within `part` to those of the display object. `smooth` interpolates
    // between pixels. `snap` draws at whole pixels if the picture is neither scaled nor rotated.
    void drawPicture(const BitmapData& pixels, const PixelRect& part, const RenderState& state,
                     const Matrix& local = {}, bool smooth = false, bool snap = true);

    void drawPicture(const Sheet& sheet, const PixelRect& part, const RenderState& state,
                     const Matrix& local = {}, bool smooth = false);

    // Keeps a bitmap in memory until the frame has been drawn.
    void keepAlive(std::shared_ptr<const BitmapData> pixels) { m_list.keepAlive(std::move(pixels)); }

private:
    void drawLayer(const DisplayObject& object, const RenderState& state);

    DrawList& m_list;
};

// A cached picture of an object with its children.
class Layer {
public:
    // Redraws the cached picture if anything in `object` has changed. Returns false if the object has no
    // content.
    bool update(const DisplayObject& object, const RenderState& state);

    const BitmapData& pixels() const { return *m_pixels; }
    // Returns the picture's top left corner, in pixels from the object's origin.
    IntPoint corner() const { return m_corner; }

private:
    DrawList m_list;
    std::unique_ptr<BitmapData> m_pixels;
    IntPoint m_corner;
    std::optional<ColorMatrix> m_filter;
};

}  // namespace qor
