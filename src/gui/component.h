#pragma once

#include "display/container.h"
#include "display/settings.h"

namespace qor {

// How far something stands from two edges of the screen.
struct AlignObject {
    int _x;
    bool _alignX;  // from the right edge
    int _y;
    bool _alignY;  // from the bottom
};

// The same thing's place in each layout of the screen.
struct AnchorPerLayout : PerLayout<AlignObject> {
    constexpr explicit AnchorPerLayout(AlignObject everywhere)
        : AnchorPerLayout(everywhere, everywhere, everywhere) {}
    constexpr AnchorPerLayout(AlignObject otherwise, AlignObject large, AlignObject wide)
        : PerLayout{otherwise, otherwise, large, wide} {}
};

// Where the parts of the battle's screen stand.
namespace CSSDatabase {
extern const AnchorPerLayout _controlPanelCSS, _infoBoxCSS, _infoBoxAboutPlayersCSS, _infoPanelProductionCSS,
    _minimapCSS, _resourceCSS, _upgradeCenterButton, _upgradeCenterPanel, _instantMassanger,
    _instantMassangerChatButton, _bigMassanger;
}  // namespace CSSDatabase

// A part of the screen that keeps its distance to the edges, whatever size the stage takes.
class Component : public Container {
public:
    explicit Component(const AnchorPerLayout& place);

private:
    void onArrived();
    void stand();

    AlignObject m_anchor;
};

}  // namespace qor
