#include "app/application.h"

#include "base/files.h"
#include "base/log.h"
#include "store/profile.h"

namespace qor {
namespace {

constexpr Logger LOG("app.Application");

}  // namespace

Application::Application(Loop& loop, Stage& stage, Mixer* output)
    : m_stage(stage),
      m_sounds(_getSoundDictonary(assetsFolder() + "/sounds")),
      m_root([this](Qor_BetaSprite& root) { begin(root); }) {
    m_injector.value(loop);
    m_injector.value<IAlerts>(*this);
    m_injector.singleton<ProfileModel>();
    auto& options = m_injector.singletonNow<OptionsModel>();
    m_injector.keep<ISoundEngine>(
        std::make_unique<SoundEngine>(output, m_sounds, Rectangle{0, 0, 1024, 560}));
    m_injector.keep<MusicEngine>(std::make_unique<MusicEngine>(output, m_sounds));
    onEffectsVolume(options._getSoundEffectsVolume());
    onMusicVolume(options._getMusicVolume());
    options._soundEffectVolumeChanged.add(*this, &Application::onEffectsVolume);
    options._musicVolumeChanged.add(*this, &Application::onMusicVolume);
    stage.add(m_root);
}

// What is let go is freed a little later, but uses what ends here.
Application::~Application() {
    m_battle = nullptr;
    releaseNow();
}

void Application::begin(Qor_BetaSprite& root) { root._removeSplashScreen(); }

void Application::_playLevel(const std::string& level, const std::string& difficulty) {
    m_battle = make<BattleModule>(m_injector, findLevel(level, difficulty));
    m_battle->_battleModuleEngineReady.add(*this, &Application::startBattle);
    m_battle->_battleDisposeRequested.add(*this, &Application::endBattle);
    m_injector.get<MusicEngine>()._playMusic("_SoundTrack_Fight");
    m_root._addView(*m_battle);
}

void Application::startBattle() { m_battle->_startTickingEngine(); }

void Application::endBattle() { m_battle = nullptr; }

void Application::_showPopUpMessage(const std::string& title, const std::string& text) {
    LOG.warn("{}: {}", title, text);
}

}  // namespace qor
