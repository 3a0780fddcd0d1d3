#include "battle/loading_screen.h"

#include "display/settings.h"

namespace qor {
namespace {

// The picture is made for 1024 x 768.
constexpr PerLayout<Point> ART{{0, 0}, {0, -130}, {-22, 0}, {128, 0}};
constexpr PerLayout<double> SCALE{1, 1, 912.0 / 768, 1};

}  // namespace

ScreenLoadingPrepareToGame::ScreenLoadingPrepareToGame()
    : m_backdrop(SettingsMaster::_screenWidth, SettingsMaster::_screenHeight, 0xFF000000),
      m_art(symbol("battle_progress")) {
    add(m_backdrop);
    m_art->scaleX = m_art->scaleY = SCALE.here();
    addAt(*m_art, ART.here());
    _setProgressBar(0);
}

void ScreenLoadingPrepareToGame::_setProgressBar(int percent) {
    if (auto* const bar = dynamic_cast<Clip*>(m_art->child("_loadingAnimation")))
        bar->show(std::clamp(percent, 0, 100) + 1);
}

}  // namespace qor
