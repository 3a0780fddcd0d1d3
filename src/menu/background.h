#pragma once

#include "display/bitmap.h"
#include "display/symbol.h"

namespace qor {

// The planet behind the menus, the stripe behind their titles, and the version.
class MenuBackground : public Container {
public:
    MenuBackground();

    void blur(bool on);

private:
    Own<Clip> m_blurredPlanet;
    FilledRectangle m_veil{0xDD000000};  // while the menus begin
    bool m_blurred = false;
};

}  // namespace qor
