#pragma once

#include "display/bitmap.h"
#include "display/symbol.h"
#include "display/text_field.h"

namespace qor {

// The planet behind the menus, the stripe behind their titles, and the version.
class MenuBackground : public Container {
public:
    MenuBackground();

    void blur(bool on);

private:
    Own<Clip> m_planet, m_blurredPlanet, m_foot, m_stripe;
    Box m_veil;  // black, while the menus begin
    bool m_blurred = false;
};

}  // namespace qor
