#include "battle/loading_screen.h"

#include "display/settings.h"

namespace qor {
namespace {

// Position and scale of the background picture, which was drawn for 1024x768.
constexpr PerLayout<Point> ART{{0, 0}, {0, -130}, {-96, 0}, {128, 0}};
constexpr PerLayout<double> SCALE{1, 1, 912.0 / 768, 1};
constexpr Rectangle BAR{276, 596, 472, 56};

}  // namespace

ScreenLoadingPrepareToGame::ScreenLoadingPrepareToGame() : m_art(makeSymbol("battle_progress")) {
    // Fill the background with copies of a narrow picture.
    while (width() < SettingsMaster::_screenWidth) addOwnedAt(makeSymbol("Window_Side"), {width(), 0});
    addOwned(make<FilledRectangle>(0x80000000));
    m_art->scaleX = m_art->scaleY = SCALE.current();
    addAt(*m_art, ART.current());
    _setProgressBar(0);
}

void ScreenLoadingPrepareToGame::_setProgressBar(int percent) {
    dynamic_cast<Clip&>(*m_art->child("_loadingAnimation")).cropWidth(std::clamp(percent, 0, 100) / 100.0);
}

void ScreenLoadingPrepareToGame::_waitForOthers() {
    m_waiting.setBackground(0xFF0B1620);
    m_waiting.setText("Waiting for your opponent...");
    m_art->addAt(m_waiting, {BAR.x + (BAR.width - m_waiting.width()) / 2,
                             BAR.y + (BAR.height - m_waiting.height()) / 2});
}

}  // namespace qor
