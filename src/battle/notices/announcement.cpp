/*
 * Builds an announcement from two copies of its text on a translucent ground, zooms it in and
 * fades it out. `m_message` owns the current one, so a new announcement replaces it at once.
 */
#include "battle/notices/announcement.h"

#include "display/bitmap.h"
#include "display/symbol.h"
#include "display/tween.h"
#include "gui/texts.h"

namespace qor {
namespace {

constexpr int ZOOM_FRAMES = 7, FADE_FRAMES = 15;
constexpr double ZOOM = 3;

}  // namespace

BigMassanger::BigMassanger() : Component(CSSDatabase::_bigMassanger) {
    pointerEnabled = childrenPointerEnabled = false;
}

void BigMassanger::_addMassage(const std::string& html, int frames) {
    m_message = make<Container>();
    Container& message = *m_message;
    // The black copy comes first and lies 2 pixels off, behind the coloured one, as its shadow.
    for (const double shadow : {2, 0}) {
        Clip& copy = message.addOwned(makeSymbol("GUI_BigMassageTextLayOut"));
        copy.x = copy.y = shadow;
        if (shadow > 0) copy.tint = {.red = 0, .green = 0, .blue = 0};
        TextField& text = findTextField(copy, "_text");
        text.setHtml(html);
    }

    // Measured from the texts alone: 12 extra pixels and x = -6 leave 6 on each side.
    FilledRectangle& ground =
        message.addOwned(make<FilledRectangle>(message.width() + 12, message.height(), 0x600C121A));
    ground.x = -6;
    message.add(ground, 0);

    // The message zooms in from the upper left.
    message.x = -message.width() * ZOOM / 4;
    message.y = -message.height() * ZOOM / 4;
    message.scaleX = message.scaleY = ZOOM;
    message.alpha = 0;
    add(message);
    using D = DisplayObject;
    tween(message, ZOOM_FRAMES, {{&D::x, 0}, {&D::y, 0}, {&D::scaleX, 1}, {&D::scaleY, 1}, {&D::alpha, 1}});
    // The delay counts from this call, zoom included: with 120 `frames`, the message is released
    // after about 135.
    tween(message, FADE_FRAMES, {{&D::alpha, 0}}, {.delay = frames, .done = [this] { m_message = nullptr; }});
}

}  // namespace qor
