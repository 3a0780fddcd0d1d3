#pragma once

#include "display/container.h"
#include "display/settings.h"

namespace qor {

// The distance of an object from two edges of the screen, in pixels.
struct AlignObject {
    int _x;
    bool _alignX;  // true: _x is measured from the right edge
    int _y;
    bool _alignY;  // true: _y is measured from the bottom edge
};

struct AnchorPerLayout : PerLayout<AlignObject> {
    constexpr explicit AnchorPerLayout(AlignObject everywhere)
        : AnchorPerLayout(everywhere, everywhere, everywhere) {}
    constexpr AnchorPerLayout(AlignObject otherwise, AlignObject large, AlignObject wide)
        : PerLayout{otherwise, otherwise, large, wide} {}
};

// Positions of the panels in a battle.
namespace CSSDatabase {
extern const AnchorPerLayout _controlPanelCSS, _infoBoxCSS, _infoBoxAboutPlayersCSS, _infoPanelProductionCSS,
    _minimapCSS, _resourceCSS, _upgradeCenterButton, _upgradeCenterPanel, _instantMassanger,
    _instantMassangerChatButton, _bigMassanger;
}  // namespace CSSDatabase

// A panel that keeps its distance to the screen's edges when the stage is resized.
class Component : public Container {
public:
    explicit Component(const AnchorPerLayout& place);

private:
    void onAddedToStage();
    void updatePosition();

    AlignObject m_anchor;
};

}  // namespace qor
