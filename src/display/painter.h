#pragma once

#include "display/display_object.h"
#include "display/draw_list.h"
#include "display/sheet.h"

namespace qor {

// What the containers above an object give to all that they hold.
struct RenderState {
    Matrix matrix;
    ColorTransform tint;
    PixelRect clip;
    Blend blend = Blend::normal;
    bool smooth = false;  // all pictures are drawn smoothly
};

// Turns objects into the pictures that a frame is made of.
class Painter {
public:
    explicit Painter(DrawList& list) : m_list(list) {}

    // The whole object, and its content alone (without its own place, alpha, mask and so on).
    void draw(const DisplayObject& object, const RenderState& outer);
    void drawContent(const DisplayObject& object, const RenderState& state) { object.paint(*this, state); }

    // A part of a picture. `local` leads from its top left corner to the brush's coordinates. Pictures that
    // are only moved go to whole pixels, unless `snap` is off.
    void drawPicture(const BitmapData& pixels, const PixelRect& part, const RenderState& state,
                     const Matrix& local = {}, bool smooth = false, bool snap = true);

    void drawPicture(const Sheet& sheet, const PixelRect& part, const RenderState& state,
                     const Matrix& local = {}, bool smooth = false);

    // Pixels that might go before the frame is drawn.
    void keepAlive(std::shared_ptr<const BitmapData> pixels) { m_list.keepAlive(std::move(pixels)); }

private:
    void drawLayer(const DisplayObject& object, const RenderState& state);

    DrawList& m_list;
};

// A picture of an object and all that it holds, drawn anew only when something in it has changed.
class Layer {
public:
    // False when there is nothing to see.
    bool update(const DisplayObject& object, const RenderState& state);

    const BitmapData& pixels() const { return *m_pixels; }
    IntPoint corner() const { return m_corner; }  // from the object's origin, in the target's pixels

private:
    DrawList m_list;
    std::unique_ptr<BitmapData> m_pixels;
    IntPoint m_corner;
    std::optional<ColorMatrix> m_filter;
};

}  // namespace qor
