#include "display/painter.h"

#include "display/bitmap.h"
#include "display/container.h"
#include "display/settings.h"

namespace qor {

void Painter::draw(const DisplayObject& object, const Brush& outer) {
    if (!object.visible || object.alpha <= 0 || object.isMask()) return;

    Brush brush = outer;
    brush.matrix = outer.matrix * object.matrix();
    if (object.tint != ColorTransform{}) brush.tint = outer.tint * object.tint;
    if (object.alpha < 1) brush.tint.alpha *= static_cast<float>(object.alpha);
    if (object.blend != Blend::normal) brush.blend = object.blend;

    if (object.mask()) {
        brush.clip = brush.clip & nearest(outer.matrix(object.maskArea()));
        if (brush.clip.empty()) return;
    }
    const auto overlaps = [&] {
        const auto* container = dynamic_cast<const Container*>(&object);
        return container && container->children().size() > 1;
    };
    if (object.filter || (object.blend != Blend::normal && overlaps()))
        drawLayer(object, brush);
    else
        object.paint(*this, brush);
}

void Painter::drawLayer(const DisplayObject& object, const Brush& brush) {
    if (!object.m_layer) object.m_layer = std::make_unique<Layer>();
    Layer& layer = *object.m_layer;
    if (!layer.update(object, brush)) return;

    Brush whole = brush;
    whole.matrix = Matrix::moved(brush.matrix.tx + layer.corner()._x, brush.matrix.ty + layer.corner()._y);
    picture(layer.pixels(), layer.pixels().area(), whole);
}

void Painter::picture(const BitmapData& pixels, const PixelRect& part, const Brush& brush,
                      const Matrix& local, bool smooth, bool snap) {
    DrawItem item{&pixels,    pixels.stamp(), brush.matrix * local,  brush.tint, part & pixels.area(),
                  brush.clip, brush.blend,    smooth || brush.smooth};
    Matrix& m = item.matrix;
    PixelRect seen;
    if (snap && m.onlyMoves()) {
        const int left = roundHalfUp(m.tx), top = roundHalfUp(m.ty);
        m.tx = left;
        m.ty = top;
        seen = {left, top, left + item.part.width(), top + item.part.height()};
    } else {
        seen = around(m(item.part.size()));
    }
    if (!(seen & brush.clip).empty()) m_list.add(item);
}

void Painter::picture(const Sheet& sheet, const PixelRect& part, const Brush& brush, const Matrix& local,
                      bool smooth) {
    if ((around((brush.matrix * local)(part.size())) & brush.clip).empty()) return;  // nor need it be read
    const BitmapData& pixels = sheet.pixels();
    const int density = pixels.width() / sheet.width();
    const PixelRect fine = {part.left * density, part.top * density, part.right * density,
                            part.bottom * density};
    picture(pixels, fine, brush, local * Matrix::scaled(1.0 / density, 1.0 / density), smooth || density > 1);
}

bool Layer::update(const DisplayObject& object, const Brush& brush) {
    const Matrix turned = {brush.matrix.a, brush.matrix.b, brush.matrix.c, brush.matrix.d, 0, 0};
    PixelRect area = around(turned(object.content()));
    area.right = std::min(area.right, area.left + LARGEST_DRAWN);
    area.bottom = std::min(area.bottom, area.top + LARGEST_DRAWN);
    if (area.empty()) return false;

    Brush inside;
    inside.matrix = Matrix::moved(-area.left, -area.top) * turned;
    inside.clip = {0, 0, area.width(), area.height()};
    inside.smooth = brush.smooth;
    m_list.begin();
    Painter painter(m_list);
    painter.content(object, inside);
    const bool changed = m_list.end();

    m_corner = {area.left, area.top};
    if (!m_pixels || m_pixels->width() != area.width() || m_pixels->height() != area.height())
        m_pixels = std::make_unique<BitmapData>(area.width(), area.height());
    else if (!changed && m_filter == object.filter)
        return true;
    else
        m_pixels->fill(0);

    render(m_list, *m_pixels);
    m_filter = object.filter;
    if (m_filter) m_pixels->apply(*m_filter);
    return true;
}

Box::Box(uint32_t fill) : Box(SettingsMaster::_screenWidth, SettingsMaster::_screenHeight, fill) {}

void Box::paint(Painter& painter, const Brush& brush) const {
    static const BitmapData white(1, 1, 0xFFFFFFFF);
    Brush colored = brush;
    colored.tint = brush.tint * ColorTransform::from(color);
    painter.picture(white, white.area(), colored, {area.width, 0, 0, area.height, area.x, area.y});
}

}  // namespace qor
