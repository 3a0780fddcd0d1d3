#include "display/root_sprite.h"

#include "display/bitmap.h"
#include "display/stats.h"
#include "display/symbol.h"

namespace qor {

static constexpr unsigned MODE = SettingsMode::QOR_MODE;

Qor_BetaSprite::Qor_BetaSprite(std::function<void(Qor_BetaSprite&)> begin) : m_begin(std::move(begin)) {
    takesPointer = m_holder.takesPointer = false;
    arrived.addOnce(*this, &Qor_BetaSprite::start);
}

void Qor_BetaSprite::start() {
    Stage& shown = *stage();
    if (shown.stageWidth() == Stage::NO_WIDTH && shown.stageHeight() == Stage::NO_HEIGHT) {
        shown.resized.addOnce(*this, &Qor_BetaSprite::start);
        return;
    }
    using S = SettingsMaster;
    S::_init(shown);
    shown.frameRate = S::_frameRate;
    add(m_holder);
    if (S::_showStats) {
        Stats2& stats = keep(make<Stats2>());
        stats.x = S::_screenWidth - 100.0;
        stats.y = 336;
    }
    if (MODE != SettingsMode::LOCAL_DEBUG && MODE != SettingsMode::TESTING)
        uncaughtError.add(*this, &Qor_BetaSprite::onError);
    if (MODE == SettingsMode::LOCAL_DEBUG && S::_screenType == ScreenType::_1024x912) {
        // Where the layout's two halves meet.
        keep(make<Box>(1024, 1, 0xFF00FF00)).y = 480;
        keep(make<Box>(1024, 1, 0xFFFF0000)).y = 481;
    }
    m_begin(*this);
    if (!m_isReady) m_splash = &keep(makeSplash());  // nobody would see it before
}

// One picture of 1024 x 768 pixels serves all layouts.
Own<Container> Qor_BetaSprite::makeSplash() const {
    Own<Container> splash = make<Container>();
    const unsigned type = SettingsMaster::_screenType;
    if (type == ScreenType::_invalid || type == ScreenType::_1024x600) return splash;

    const auto picture = std::make_shared<BitmapData>(1024, 768, 0xFF000000);
    const Own<Clip> art = symbol("Qor_BetaSprite_SplashScreenAsset");
    picture->draw(*art);
    const auto show = [&](double across, double down, std::optional<PixelRect> part = {}) {
        Bitmap& shown = splash->keep(make<Bitmap>(picture));
        shown.x = across;
        shown.y = down;
        shown.part = part;
    };
    splash->keep(make<Box>(0xFF000000));
    if (type == ScreenType::_1280x752) {
        show((1280 - 1024) / 2, 752 - 768);
    } else if (type == ScreenType::_1024x912) {
        show(0, -150);
        show(0, 480, PixelRect{0, 170, 1024, 170 + 456});
        show(0, 912 - 60, PixelRect{0, 768 - 60, 1024, 768});
    } else {
        show(0, 0);
    }
    return splash;
}

void Qor_BetaSprite::_removeView(DisplayObject& view) {
    if (view.parent() == &m_holder) m_holder.remove(view);
}

void Qor_BetaSprite::_removeSplashScreen() {
    m_isReady = true;
    if (m_splash) remove(*m_splash);
    m_splash = nullptr;
}

}  // namespace qor
