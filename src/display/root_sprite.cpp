/*
 * Delays the application until the stage has a size other than its default. start() then fills the
 * global settings, attaches the holder for views, adds the aids for developers and calls the
 * application's start function last, so that the application finds everything in place.
 */
#include "display/root_sprite.h"

#include "display/stats.h"

namespace qor {

static constexpr unsigned MODE = SettingsMode::QOR_MODE;

Qor_BetaSprite::Qor_BetaSprite(std::function<void(Qor_BetaSprite&)> startApplication)
    : m_startApplication(std::move(startApplication)) {
    pointerEnabled = m_holder.pointerEnabled = false;
    addedToStage.addOnce(*this, &Qor_BetaSprite::start);
}

void Qor_BetaSprite::start() {
    Stage& shown = *stage();
    // While the stage still has its default size of 500 x 375, the settings would get a wrong
    // layout. Since addOnce() listens for one resize, each early return must register again.
    if (shown.stageWidth() == Stage::DEFAULT_WIDTH && shown.stageHeight() == Stage::DEFAULT_HEIGHT) {
        shown.resized.addOnce(*this, &Qor_BetaSprite::start);
        return;
    }
    using S = SettingsMaster;
    S::_init(shown);
    shown.frameRate = S::_frameRate;
    add(m_holder);
    if (S::_showStats) {
        Stats2& stats = addOwned(make<Stats2>());
        // The buttons and the graph are 25 + 70 = 95 pixels wide, so 100 leaves a gap of 5 at the
        // right edge.
        stats.x = S::_screenWidth - 100.0;
        stats.y = 336;
    }
    if (MODE != SettingsMode::LOCAL_DEBUG && MODE != SettingsMode::TESTING)
        uncaughtError.add(*this, &Qor_BetaSprite::onError);
    if (MODE == SettingsMode::LOCAL_DEBUG && S::_screenType == ScreenType::_1024x912) {
        // Mark the line between the battlefield and the panels below it.
        addOwned(make<FilledRectangle>(1024, 1, 0xFF00FF00)).y = 480;
        addOwned(make<FilledRectangle>(1024, 1, 0xFFFF0000)).y = 481;
    }
    m_startApplication(*this);
}

void Qor_BetaSprite::_removeView(DisplayObject& view) {
    // A view with another parent, or with none, is left alone.
    if (view.parent() == &m_holder) m_holder.remove(view);
}

}  // namespace qor
