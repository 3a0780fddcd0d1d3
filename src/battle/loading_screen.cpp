#include "battle/loading_screen.h"

#include "display/settings.h"

namespace qor {
namespace {

// The picture is made for 1024 x 768.
void place(DisplayObject& art) {
    switch (SettingsMaster::_screenType) {
        case ScreenType::_1024x768:
            break;
        case ScreenType::_1024x912:
            art.x = -22;
            art.scaleX = art.scaleY = 912.0 / 768;
            break;
        case ScreenType::_1280x752:
            art.x = 128;
            break;
        default:
            art.y = -130;
    }
}

}  // namespace

ScreenLoadingPrepareToGame::ScreenLoadingPrepareToGame()
    : m_backdrop(SettingsMaster::_screenWidth, SettingsMaster::_screenHeight, 0xFF000000),
      m_art(symbol("battle_progress")) {
    place(*m_art);
    add(m_backdrop);
    add(*m_art);
    _setProgressBar(0);
}

void ScreenLoadingPrepareToGame::_setProgressBar(int percent) {
    if (auto* const bar = dynamic_cast<Clip*>(m_art->child("_loadingAnimation")))
        bar->show(std::clamp(percent, 0, 100) + 1);
}

}  // namespace qor
