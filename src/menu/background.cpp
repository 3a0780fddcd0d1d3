#include "menu/background.h"

#include "display/settings.h"
#include "display/tween.h"

namespace qor {
namespace {

struct Layout {
    double planetWidth, planetY, stripeY;
};
Layout layout() {
    switch (SettingsMaster::_screenType) {
        case ScreenType::_1024x768:
            return {1024, 0, 100};
        case ScreenType::_1024x912:
            return {1024 * 912.0 / 600, -20, 100};
        case ScreenType::_1280x752:
            return {1280, -10, 101};
        default:
            return {1024, -24, 61};
    }
}

}  // namespace

MenuBackground::MenuBackground()
    : m_planet(symbol("planet")),
      m_blurredPlanet(symbol("planet_blurred")),
      m_stripe(symbol("top_stripe")),
      m_veil(SettingsMaster::_screenWidth, SettingsMaster::_screenHeight, 0xDD000000) {
    takesPointer = childrenTakePointer = false;
    const Layout place = layout();
    for (Clip* planet : {m_planet.get(), m_blurredPlanet.get()}) {
        planet->scaleX = planet->scaleY = place.planetWidth / planet->width();
        planet->y = place.planetY;
        add(*planet);
    }
    tween(*m_blurredPlanet, 20, {{&DisplayObject::alpha, 0}});
    add(m_veil);
    tween(m_veil, 10, {{&DisplayObject::alpha, 0}}, {.done = [this] { remove(m_veil); }});
    m_stripe->y = place.stripeY;
    m_stripe->setWidth(SettingsMaster::_screenWidth);
    add(*m_stripe);

    const auto write = [this](std::string_view text) -> TextField& {
        TextField& field = keep(make<TextField>(PLAIN_FONT, 10, 0x999999));
        field.setText(text);
        field.x = 3;
        field.y = SettingsMaster::_screenHeight - field.height() - 3;
        return field;
    };
    write(SettingsMaster::_registrationSource.substr(0, 3));  // the platform
    TextField& version = write(SettingsMaster::_mainMenuVersion);
    version.x = SettingsMaster::_screenWidth - version.width() - 3;
}

void MenuBackground::blur(bool on) {
    if (m_blurred == on) return;
    m_blurred = on;
    tween(*m_blurredPlanet, 10, {{&DisplayObject::alpha, on ? 1 : 0}});
}

}  // namespace qor
