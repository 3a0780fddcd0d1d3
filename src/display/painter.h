#pragma once

#include "display/display_object.h"
#include "display/draw_list.h"
#include "display/sheet.h"

namespace qor {

// The graphics state that a container passes on to its children.
struct RenderState {
    Matrix matrix;
    ColorTransform tint;
    PixelRect clip;  // nothing is drawn outside this area
    Blend blend = Blend::normal;
    bool smooth = false;  // interpolate all pictures
};

// Converts display objects to the list of pictures that a frame consists of.
class Painter {
public:
    explicit Painter(DrawList& list) : m_list(list) {}

    void draw(const DisplayObject& object, const RenderState& parentState);
    // Draws an object but ignores its own position, scale, alpha, mask and other properties.
    void drawContent(const DisplayObject& object, const RenderState& state) { object.paint(*this, state); }

    // Draws a part of a picture. `local` converts coordinates within that part to those of the object.
    // `smooth` interpolates between pixels. `snap` draws at whole pixels if the picture is neither scaled nor
    // rotated.
    void drawPicture(const BitmapData& pixels, const PixelRect& part, const RenderState& state,
                     const Matrix& local = {}, bool smooth = false, bool snap = true);

    void drawPicture(const Sheet& sheet, const PixelRect& part, const RenderState& state,
                     const Matrix& local = {}, bool smooth = false);

    // Keeps pixels in memory until the frame has been drawn.
    void keepAlive(std::shared_ptr<const BitmapData> pixels) { m_list.keepAlive(std::move(pixels)); }

private:
    void drawLayer(const DisplayObject& object, const RenderState& state);

    DrawList& m_list;
};

// A cached picture of an object with its children. It is drawn again only when something in it has changed.
class Layer {
public:
    // Returns false if the object is empty.
    bool update(const DisplayObject& object, const RenderState& state);

    const BitmapData& pixels() const { return *m_pixels; }
    IntPoint corner() const { return m_corner; }  // relative to the object's origin, in the target's pixels

private:
    DrawList m_list;
    std::unique_ptr<BitmapData> m_pixels;
    IntPoint m_corner;
    std::optional<ColorMatrix> m_filter;
};

}  // namespace qor
