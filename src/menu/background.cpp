/*
 * Draws the backdrop of the menus. A blurred planet lies over a sharp one, so blur() changes the
 * picture just by fading the upper one in or out.
 */
#include "menu/background.h"

#include "display/settings.h"
#include "display/text_field.h"
#include "display/tween.h"

namespace qor {
namespace {

constexpr PerLayout<double> PLANET_WIDTH{1024, 1024, 1024 * 912.0 / 600, 1280}, PLANET_Y{0, -24, -20, -10},
    STRIPE_Y{100, 61, 100, 101};

Own<Clip> standingPlanet(const char* drawing) {
    Own<Clip> planet = makeSymbol(drawing);
    // Using one factor for both directions keeps the planet's proportions.
    planet->scaleX = planet->scaleY = PLANET_WIDTH.current() / planet->width();
    planet->y = PLANET_Y.current();
    return planet;
}

}  // namespace

MenuBackground::MenuBackground() : m_blurredPlanet(standingPlanet("planet_blurred")) {
    pointerEnabled = childrenPointerEnabled = false;
    addOwned(standingPlanet("planet"));
    add(*m_blurredPlanet);
    Clip& foot = addOwned(makeSymbol("menu_foot"));
    foot.y = SettingsMaster::_screenHeight - foot.height();
    // The blurred planet starts visible and fades away, which agrees with m_blurred being false at
    // first.
    tween(*m_blurredPlanet, 20, {{&DisplayObject::alpha, 0}});
    // The veil covers what has been added so far; the stripe and the texts come later and lie
    // above it.
    add(m_veil);
    tween(m_veil, 10, {{&DisplayObject::alpha, 0}}, {.done = [this] { remove(m_veil); }});
    addOwnedAt(makeSymbol("top_stripe"), {0, STRIPE_Y.current()}).setWidth(SettingsMaster::_screenWidth);

    const auto write = [this](std::string_view text) -> TextField& {
        TextField& field = addOwned(make<TextField>(PLAIN_FONT, 10, 0x999999));
        field.setText(text);
        field.x = 3;
        field.y = SettingsMaster::_screenHeight - field.height() - 3;
        return field;
    };
    write(SettingsMaster::_registrationSource.substr(0, 3));  // short name of the platform
    TextField& version = write(SettingsMaster::_mainMenuVersion);
    // The width depends on the text, so the field can be aligned to the right only after write()
    // has filled it.
    version.x = SettingsMaster::_screenWidth - version.width() - 3;
}

void MenuBackground::blur(bool on) {
    if (m_blurred == on) return;
    m_blurred = on;
    tween(*m_blurredPlanet, 10, {{&DisplayObject::alpha, on ? 1 : 0}});
}

}  // namespace qor
