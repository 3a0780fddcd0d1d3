#pragma once

#include "display/bitmap.h"
#include "display/symbol.h"

namespace qor {

class MenuBackground : public Container {
public:
    MenuBackground();

    void blur(bool on);

private:
    Own<Clip> m_blurredPlanet;
    FilledRectangle m_veil{0xDD000000};  // fades out when the menus open
    bool m_blurred = false;
};

}  // namespace qor
