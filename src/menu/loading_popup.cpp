/*
 * Lays a translucent rectangle under a centred, playing animation.
 */
#include "menu/loading_popup.h"

#include "display/settings.h"

namespace qor {
namespace {

constexpr PerLayout<double> VISIBLE_HEIGHT{768, 600, 768, 752};

}  // namespace

LoadingPopup::LoadingPopup() {
    addOwned(make<FilledRectangle>(0xCC000000));
    Clip& animation = addOwned(makeSymbol("loading"));
    // Keeps to whole pixels: a screen 1024 wide and an animation 101 wide give 461, not 461.5.
    animation.x = std::trunc((SettingsMaster::_screenWidth - animation.width()) / 2);
    animation.y = std::trunc((VISIBLE_HEIGHT.current() - animation.height()) / 2);
    animation.play();
}

}  // namespace qor
