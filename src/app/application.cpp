#include "app/application.h"

#include "base/files.h"

namespace qor {

Application::Application(Loop& loop, Stage& stage, Mixer* output, CookieModel& store)
    : m_sounds(_getSoundDictonary(assetsFolder() + "/sounds")),
      m_effects(output, m_sounds, Rectangle{0, 0, 1024, 560}),
      m_music(output, m_sounds),
      m_keptOptions(store),
      m_profile(store),
      m_online(store, m_profile, m_alerts, loop.eventTimers),
      m_root([this](Qor_BetaSprite& root) { begin(root); }) {
    m_injector.value(loop);
    m_injector.value<ISoundEngine>(m_effects);
    m_injector.value(m_options);
    m_injector.value<IOptionsKeeper>(m_keptOptions);
    m_injector.value(m_profile);
    m_injector.value(m_place);
    m_injector.value<IAlerts>(m_alerts);
    m_injector.value(m_online);

    m_options._soundEffectVolumeChanged.add(*this, &Application::changeEffectsVolume);
    m_options._musicVolumeChanged.add(*this, &Application::changeMusicVolume);
    m_options._audioMutedChanged.add(*this, &Application::mute);
    m_options._saveAll(m_keptOptions._kept());
    store._failed.addOnce(*this, &Application::tellOfStore);
    m_damagedStore = !store.damagedFile().empty();
    stage.frame.add(*this, &Application::frame);
    stage.add(m_root);
}

// What is let go is freed a little later, but uses what ends here.
Application::~Application() {
    m_menu = nullptr;
    m_battle = nullptr;
    releaseNow();
}

void Application::mute(bool muted) {
    m_effects._mute(muted);
    m_music._mute(muted);
}

void Application::begin(Qor_BetaSprite& root) {
    root._addView(m_modules);
    root._addView(m_alerts);
    root._addView(m_errors);
    root._uncaughtError.add(*this, &Application::showError);
    openMenu();
    root._removeSplashScreen();
    if (m_damagedStore)
        m_alerts._showPopUpMessage("Error",
                                   "A damaged file of progress and options was put aside. The latest change "
                                   "may be missing.");
}

void Application::tellOfStore(const std::string& reason) {
    m_alerts._showPopUpMessage("Error", "Progress and options can't be saved: " + reason);
}

// One may come in every frame: the server hears of it once.
void Application::showError(UncaughtError& error) {
    m_errors.show(error);
    if (!m_reportedErrors.insert(error.message).second) return;
    CrashReportRequest report;
    report.UncaughtException = std::make_shared<ExceptionVO>();
    report.UncaughtException->Message = error.message;
    m_online.requests._offer(report);
}

void Application::openMenu() {
    m_menu = make<QORMainMenu>(m_injector);
    m_menu->_singleplayerLevelRequested.add(*this, &Application::play);
    m_modules.add(*m_menu);
    m_music._playMusic(ExternalSoundDataNames::SOUNDTRACK_MAINMENU);
}

void Application::play(const ChosenLevel& level) {
    m_place.currentScreen = QORMenuScreens::SINGLEPLAYER;  // for the way back
    m_menu = nullptr;
    m_online._setInBattle(true);
    m_battle = make<BattleModule>(m_injector, level);
    m_battle->_battleModuleEngineReady.add(*this, &Application::startBattle);
    m_battle->_battleDisposeRequested.add(*this, &Application::endBattle);
    m_music._playMusic(ExternalSoundDataNames::SOUNDTRACK_FIGHT);
    m_modules.add(*m_battle);
}

void Application::startBattle() { m_battle->_startTickingEngine(); }

void Application::endBattle() {
    m_battle = nullptr;
    openMenu();
    m_online._setInBattle(false);
}

}  // namespace qor
