#pragma once

#include "display/container.h"
#include "display/settings.h"

namespace qor {

// The distance of an object from two edges of the screen, in pixels.
struct AlignObject {
    int _x;
    bool _alignX;  // true: from the right edge; false: from the left edge
    int _y;
    bool _alignY;  // true: from the bottom edge; false: from the top edge
};

// An object's position in each layout of the screen.
struct AnchorPerLayout : PerLayout<AlignObject> {
    constexpr explicit AnchorPerLayout(AlignObject everywhere)
        : AnchorPerLayout(everywhere, everywhere, everywhere) {}
    constexpr AnchorPerLayout(AlignObject otherwise, AlignObject large, AlignObject wide)
        : PerLayout{otherwise, otherwise, large, wide} {}
};

// The positions of the panels of the battle's screen.
namespace CSSDatabase {
extern const AnchorPerLayout _controlPanelCSS, _infoBoxCSS, _infoBoxAboutPlayersCSS, _infoPanelProductionCSS,
    _minimapCSS, _resourceCSS, _upgradeCenterButton, _upgradeCenterPanel, _instantMassanger,
    _instantMassangerChatButton, _bigMassanger;
}  // namespace CSSDatabase

// A panel that keeps its distance to the edges of the screen when the stage is resized.
class Component : public Container {
public:
    explicit Component(const AnchorPerLayout& place);

private:
    void onAddedToStage();
    void updatePosition();

    AlignObject m_anchor;
};

}  // namespace qor
