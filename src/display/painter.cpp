/*
 * Turns a tree of display objects into a flat list of pictures, each with its matrix, tint, clip
 * and blend mode. Painter::draw() merges an object's properties into its parent's state, then lets
 * the object paint itself, which leads back to drawPicture(). Objects that must be composed before
 * they are blended or filtered go through a Layer, which runs a Painter on its own list and caches
 * the resulting bitmap.
 */
#include "display/painter.h"

#include "display/bitmap.h"
#include "display/container.h"
#include "display/settings.h"

namespace qor {

void Painter::draw(const DisplayObject& object, const RenderState& parentState) {
    if (!object.visible || object.alpha <= 0 || object.isMask()) return;

    RenderState state = parentState;
    state.matrix = parentState.matrix * object.matrix();
    if (object.tint != ColorTransform{}) state.tint = parentState.tint * object.tint;
    if (object.alpha < 1) state.tint.alpha *= static_cast<float>(object.alpha);
    if (object.blend != Blend::normal) state.blend = object.blend;

    if (object.mask()) {
        // The mask area goes through the parent's matrix, so the object's own position and scale
        // don't move its mask.
        state.clip = state.clip & roundedToPixels(parentState.matrix(object.maskArea()));
        if (state.clip.empty()) return;
    }
    // Several children could cover each other, and would then blend with one another instead of as
    // one picture with the background. A single child can take the blend mode directly.
    const auto overlaps = [&] {
        const auto* container = dynamic_cast<const Container*>(&object);
        return container && container->children().size() > 1;
    };
    if (object.filter || (object.blend != Blend::normal && overlaps()))
        drawLayer(object, state);
    else
        object.paint(*this, state);
}

void Painter::drawLayer(const DisplayObject& object, const RenderState& state) {
    if (!object.m_layer) object.m_layer = std::make_unique<Layer>();
    Layer& layer = *object.m_layer;
    if (!layer.update(object, state)) return;

    // The layer's pixels already contain the scale and rotation, so only the position remains.
    // Tint, clip and blend mode are applied here, to the finished picture.
    RenderState whole = state;
    whole.matrix =
        Matrix::translation(state.matrix.tx + layer.corner()._x, state.matrix.ty + layer.corner()._y);
    drawPicture(layer.pixels(), layer.pixels().area(), whole);
}

void Painter::drawPicture(const BitmapData& pixels, const PixelRect& part, const RenderState& state,
                          const Matrix& local, bool smooth, bool snap) {
    DrawItem item{&pixels,    pixels.version(), state.matrix * local,  state.tint, part & pixels.area(),
                  state.clip, state.blend,      smooth || state.smooth};
    Matrix& m = item.matrix;
    PixelRect seen;
    if (snap && m.isTranslation()) {
        // For example, a part 32 pixels wide at x = 10.4 moves to 10 and covers the columns 10 to
        // 41.
        const int left = roundHalfUp(m.tx), top = roundHalfUp(m.ty);
        m.tx = left;
        m.ty = top;
        seen = {left, top, left + item.part.width(), top + item.part.height()};
    } else {
        seen = enclosingPixels(m(item.part.size()));
    }
    if (!(seen & state.clip).empty()) m_list.add(item);
}

void Painter::drawPicture(const Sheet& sheet, const PixelRect& part, const RenderState& state,
                          const Matrix& local, bool smooth) {
    if ((enclosingPixels((state.matrix * local)(part.size())) & state.clip).empty())
        return;  // outside the visible area, so don't load the picture
    const BitmapData& pixels = sheet.pixels();
    // A bitmap may be finer than its sheet's nominal size. If the sheet is 100 wide and the bitmap
    // 200, the density is 2: columns 10 to 20 of the part become 20 to 40, and the local matrix
    // halves them again.
    const int density = pixels.width() / sheet.width();
    const PixelRect fine = {part.left * density, part.top * density, part.right * density,
                            part.bottom * density};
    drawPicture(pixels, fine, state, local * Matrix::scaling(1.0 / density, 1.0 / density),
                smooth || density > 1);
}

bool Layer::update(const DisplayObject& object, const RenderState& state) {
    // Without the translation, an object that only moves yields the same list and keeps its cached
    // picture.
    const Matrix turned = {state.matrix.a, state.matrix.b, state.matrix.c, state.matrix.d, 0, 0};
    PixelRect area = enclosingPixels(turned(object.localBounds()));
    area.right = std::min(area.right, area.left + MAX_DRAWN_SIZE);
    area.bottom = std::min(area.bottom, area.top + MAX_DRAWN_SIZE);
    if (area.empty()) return false;

    RenderState inside;
    // Moves the area's corner to the bitmap's origin: an area from -10 to 30 is drawn at 0 to 40.
    inside.matrix = Matrix::translation(-area.left, -area.top) * turned;
    inside.clip = {0, 0, area.width(), area.height()};
    inside.smooth = state.smooth;
    m_list.begin();
    Painter painter(m_list);
    painter.drawContent(object, inside);
    const bool changed = m_list.end();

    m_corner = {area.left, area.top};
    // A bitmap of another size has to be replaced. Otherwise the picture stays if both list and
    // filter are the same, or is cleared, as old pixels would show through.
    if (!m_pixels || m_pixels->width() != area.width() || m_pixels->height() != area.height())
        m_pixels = std::make_unique<BitmapData>(area.width(), area.height());
    else if (!changed && m_filter == object.filter)
        return true;
    else
        m_pixels->fill(0);

    render(m_list, *m_pixels);
    m_filter = object.filter;
    // The filter overwrites the pixels, so a new filter needs a new rendering first; it can't be
    // applied on top of the old one.
    if (m_filter) m_pixels->apply(*m_filter);
    return true;
}

FilledRectangle::FilledRectangle(uint32_t fill)
    : FilledRectangle(SettingsMaster::_screenWidth, SettingsMaster::_screenHeight, fill) {}

void FilledRectangle::paint(Painter& painter, const RenderState& state) const {
    // One white pixel, stretched to the area by the matrix and coloured by the tint, so that no
    // bitmap of the rectangle's size is needed.
    static const BitmapData white(1, 1, 0xFFFFFFFF);
    RenderState colored = state;
    colored.tint = state.tint * ColorTransform::from(color);
    painter.drawPicture(white, white.area(), colored, {area.width, 0, 0, area.height, area.x, area.y});
}

}  // namespace qor
