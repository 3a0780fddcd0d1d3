/*
 * Switches between the menu and a battle, and connects both to sound, options, profile and online
 * services. A level, a multiplayer game or a recording becomes a BattlePlan, and openBattle
 * replaces the menu by a battle with this plan; endBattle drops the battle and opens a new menu.
 * The callers of openBattle connect further handlers to m_battle afterwards, so the start, the
 * result and the logging differ between the kinds of battle. Errors from a battle or the window
 * pass through one filter before they are reported.
 */
#include "app/application.h"

#include "base/config.h"
#include "base/memory.h"
#include "display/settings.h"
#include "online/game/plan.h"

namespace qor {
namespace {

// The id of a recorded battle. A click copies it to the clipboard.
struct BattleId : TextField {
    explicit BattleId(const std::string& id) : TextField(PLAIN_FONT, 16, 0xFFFFFF) {
        name = "battle_id";
        y = 36;  // below the options button
        setBackground(0xFF000000);
        setText(id);
        pointerEnabled = true;
        click.add(*this, &BattleId::onClick);
    }
    void onClick(PointerEvent&) { setClipboardText(text()); }
};

}  // namespace

// Members are built in the order of the header. So m_sounds has taken over the dictionary before
// both engines get it, and m_root comes last, because its callback uses the layers, the menu and
// the online services.
Application::Application(MainLoop& loop, Stage& stage, Mixer* output, SoundDictionary sounds,
                         CookieModel& store, AnalyticsTracker tracker)
    : m_loop(loop),
      m_sounds(std::move(sounds)),
      m_effects(output, m_sounds, Rectangle{0, 0, 1024, 560}),
      m_music(output, m_sounds),
      m_savedOptions(store),
      m_profile(store),
      m_online(store, m_profile, m_alerts, loop.eventTimers, std::move(tracker)),
      m_root([this, &store](Qor_BetaSprite& root) { begin(root, !store.damagedFile().empty()); }) {
    m_online.multiplayer._prepareBattleRequested.add(*this, &Application::openMultiplayerBattle);
    m_online.multiplayer._startBattleRequested.add(*this, &Application::startBattle);

    m_options._soundEffectVolumeChanged.add(*this, &Application::changeEffectsVolume);
    m_options._musicVolumeChanged.add(*this, &Application::changeMusicVolume);
    m_options._audioMutedChanged.add(*this, &Application::mute);
    // The handlers above are connected first, so that a volume or mute change signalled while the
    // stored options are applied reaches both engines.
    m_options._saveAll(m_savedOptions._kept());
    store._failed.addOnce(*this, &Application::showSaveError);
    stage.enterFrame.add(*this, &Application::frame);
    stage.keyDown.add(*this, &Application::onKey);
    stage.add(m_root);
}

Application::~Application() {
    // This runs before any member is destroyed, so the services that the battle was given still
    // exist.
    if (m_battle) m_battle->_windowCloses();
}

// Enter closes a message unless the player is typing, so that an unexpected message isn't closed unread.
void Application::onKey(KeyEvent& event) {
    const bool isOk = event.code == Key::ENTER && !m_modules.stage()->input.isEditingText();
    // Messages come before the menu: Escape closes the latest message if there is one, and
    // otherwise the menu's popup. The event is stopped only if a message was closed.
    if ((isOk || event.code == Key::ESCAPE) && m_alerts._closeLatest())
        event.propagationStopped = true;
    else if (event.code == Key::ESCAPE && m_menu)
        m_menu->_closePopup();
}

void Application::mute(bool muted) {
    m_effects._mute(muted);
    m_music._mute(muted);
}

void Application::begin(Qor_BetaSprite& root, bool isStoreDamaged) {
    root._addView(m_modules);
    root._addView(m_alerts);
    root._addView(m_errors);
    root._uncaughtError.add(*this, &Application::showError);
    openMenu();
    m_online.news._startLoading();
    if (isStoreDamaged)
        m_alerts._showPopUpMessage("Error",
                                   "A damaged file of progress and options was put aside. The latest change "
                                   "may be missing.");
}

void Application::showSaveError(const std::string& reason) {
    m_alerts._showPopUpMessage("Error", "Progress and options can't be saved: " + reason);
}

void Application::showError(UncaughtError& error) {
    m_errors.show(error);
    report(error.message, error.kind);
}

// Both players of a battle may report the same error, so the report contains the game's id.
void Application::reportBattle(const std::string& error) {
    const Multiplayer& multiplayer = m_online.multiplayer;
    // The id also makes the text unique for the filter in report: with the id 17, the text starts
    // with "battle 17: ", so the same error in another multiplayer game is reported again. In a
    // level, it is reported only once.
    report(multiplayer._isInGame() ? "battle " + multiplayer._game()._gameId + ": " + error : error);
}

// Reports each error only once, because it may occur in every frame.
void Application::report(const std::string& error, const std::string& kind) {
    // Only the text is compared, so an error with a known message but another kind is dropped too.
    // The set is kept until the program ends.
    if (!m_reportedErrors.insert(error).second) return;
    CrashReportRequest request;
    request.UncaughtException = std::make_shared<ExceptionVO>();
    request.UncaughtException->Message = error;
    request.UncaughtException->Name = kind;
    m_online.requests._offer(request);
}

void Application::openMenu() {
    m_menu = make<QORMainMenu>(
        ProgramForMenus{m_screens, m_effects, m_options, m_savedOptions, m_profile, m_online});
    m_menu->_singleplayerLevelRequested.add(*this, &Application::openLevel);
    m_modules.add(*m_menu);
    m_music._playMusic(ExternalSoundDataNames::SOUNDTRACK_MAINMENU);
    // Measure the memory after the first frame, because pictures are only loaded when they are drawn.
    m_loop.frameTimers.timeout(*this, 1, [] { _logSystemMemory("after menu load"); });
}

void Application::openLevel(const ChosenLevel& level) {
    // saveResult reads the level and difficulty from here when the battle ends.
    m_level.emplace(level);
    openBattle(planOf(level, m_profile._profileName, m_loop.eventTimers), QORMenuScreens::SINGLEPLAYER);
    m_battle->_battleModuleEngineReady.add(*this, &Application::startBattle);
    m_battle->_battleEnded.add(*this, &Application::saveResult);
    logBattle(std::make_shared<PlayedLevelInfo>(level.level.id, level.difficulty.id));
}

// The first record decides whether the level was won, so there must be at least one.
void Application::saveResult(const std::vector<BattleRecordFromCounter>& records) {
    const auto& [level, difficulty] = *m_level;
    m_profile._singleplayerProgress._addResult(
        std::make_shared<LevelResult>(std::make_shared<PlayedLevelInfo>(level.id, difficulty.id),
                                      records.front()._isWinner),
        level.campaignId);
    m_online.tracker._trackSingleplayerEnd(*m_level, records.front()._isWinner);
}

void Application::openMultiplayerBattle() {
    Multiplayer& multiplayer = m_online.multiplayer;
    setFrameRate(multiplayer._game()._getGameFrameRate());
    for (const auto& player : multiplayer._game()._players)
        m_online.avatars._getAvatar(player->_gameProfileName);  // starts downloading the player's picture
    BattlePlan plan =
        planOf(multiplayer._game(), m_profile._profileName, multiplayer._synchronizationModule());
    plan.room = &multiplayer._room();
    openBattle(std::move(plan), QORMenuScreens::MULTIPLAYER_LOBBY);
    // A level starts as soon as its engine is ready. Here, readiness is only announced through
    // _battleReady, and the battle starts when multiplayer signals _startBattleRequested, which
    // the constructor connected to startBattle.
    m_battle->_battleModuleEngineReady.add(*this, &Application::onMultiplayerBattleLoaded);
    m_battle->_battleEnded.add(multiplayer, &Multiplayer::_sendStats);
    m_battle->_battleEnded.add(*this, &Application::trackMultiplayerEnd);
    multiplayer._opponentLeft.add(*m_battle, &BattleModule::_opponentLeft);
    multiplayer._connectionLost.add(*m_battle, &BattleModule::_connectionLost);
    // The null level marks this as a multiplayer game; openReplay tells the two kinds of recording
    // apart by it. The setup gets a GameModel of its own.
    logBattle({nullptr, std::make_shared<GameModel>(multiplayer._game())});
}

void Application::trackMultiplayerEnd(const std::vector<BattleRecordFromCounter>& records) {
    // Only records with the name of the local profile count, and a battle whose finish is
    // undefined isn't tracked.
    for (const BattleRecordFromCounter& record : records)
        if (record._profileName == m_profile._profileName && record._finishType != undefinedFinish)
            m_online.tracker._trackMultiplayerEnd(m_online.multiplayer._game()._map->_id, record._isWinner);
}

void Application::onMultiplayerBattleLoaded() {
    Multiplayer& multiplayer = m_online.multiplayer;
    m_battle->gui()->_reportUserRequested.add(multiplayer, &Multiplayer::_reportUser);
    multiplayer._battleReady();
    m_online.tracker._trackMultiplayerStart(multiplayer._game()._map->_id);
}

void Application::openBattle(BattlePlan plan, QORMenuScreens::Id screenAfterBattle) {
    // The next menu is given m_screens too, so this chooses the screen for the return from the
    // battle.
    m_screens.currentScreen = screenAfterBattle;
    m_menu = nullptr;
    m_online._setInBattle(true);
    m_battle = make<BattleModule>(
        ProgramServices{m_loop.frameTimers, m_effects, m_options, m_savedOptions, m_online.avatars, m_alerts},
        std::move(plan));
    m_battle->_battleFailed.add(*this, &Application::reportBattle);
    m_battle->_battleDisposeRequested.add(*this, &Application::endBattle);
    m_music._playMusic(ExternalSoundDataNames::SOUNDTRACK_FIGHT);
    m_modules.add(*m_battle);
}

// Also sets the number of ticks per second, which must be the same for all players of a battle.
void Application::setFrameRate(int framesPerSecond) {
    GameConfig::_setFrameRate(framesPerSecond);
    m_modules.stage()->frameRate = framesPerSecond;
}

void Application::startBattle() {
    _logSystemMemory("after battle load");
    m_battle->_startTickingEngine();
}

void Application::endBattle() {
    // The battle goes first, because the plan of a multiplayer battle points to the room in
    // m_online.multiplayer, which is left in the next step. The frame rate is set back because a
    // multiplayer game or its replay may have changed it.
    m_battle = nullptr;
    m_online.multiplayer._leaveGame();
    setFrameRate(static_cast<int>(SettingsMaster::_frameRate));
    openMenu();
    m_online._setInBattle(false);
}

void Application::_logBattles() {
    m_log = std::make_unique<BattleLog>(m_online.services, m_loop.eventTimers);
}

// Callers must open the battle first, because this connects to m_battle. The check is made once
// per battle, so logging in later doesn't start a recording of the current one.
void Application::logBattle(const RecordedBattleSetup& origin) {
    if (!m_log || m_online.account._isAnonymous()) return;
    m_log->_begin(origin);
    // logOrders has to wait for this signal, because it reaches for the engine inside the battle's
    // gui.
    m_battle->_battleModuleEngineReady.add(*this, &Application::logOrders);
}

void Application::logOrders() {
    m_battle->gui()->engine._getDispatcher()._confirmed.add(*m_log, &BattleLog::_add);
    // The battle owns the text field, so the id disappears together with the battle.
    m_battle->addOwned(make<BattleId>(m_log->_id()));
}

// Needs an open menu, which shows the loading state. A failure switches that state off again,
// while a success removes the whole menu in openBattle. A second call replaces the previous
// loader.
void Application::_showAgain(const std::string& id) {
    m_replay = std::make_unique<BattleLogLoader>(m_online.services, id);
    m_replay->_arrived.add(*this, &Application::openReplay);
    m_replay->_failed.add(*this, &Application::showReplayError);
    m_menu->_showLoading(true);
}

void Application::showReplayError(const std::string& reason) {
    m_menu->_showLoading(false);
    m_alerts._showPopUpMessage("Error", "The battle can't be shown: " + reason + ".");
}

// The result of a replay is neither saved nor reported.
void Application::openReplay(const RecordedBattleSetup& origin, const Operations& orders) {
    BattlePlan plan;
    if (origin.level) {
        plan = planOf(findLevel(origin.level->levelId, origin.level->difficulty), m_profile._profileName,
                      m_loop.eventTimers);
    } else {
        // The host's name takes the place that the local profile's name has in
        // openMultiplayerBattle, since the viewer needn't have played in this game. No
        // synchronization module is passed, because the recorded one is set below for both kinds
        // of battle.
        plan = planOf(*origin.game, origin.game->_hostName, nullptr);
        setFrameRate(origin.game->_getGameFrameRate());
    }
    plan.synchronization = std::make_unique<RecordedSynchronizationModule>(orders);
    // A replayed multiplayer game also counts as not multiplayer, and its plan gets no room, since
    // its orders come from the recording.
    plan.showTutorial = plan.isMultiplayer = false;
    plan.isRecorded = true;
    openBattle(std::move(plan), QORMenuScreens::MAIN_MENU);
    m_battle->_battleModuleEngineReady.add(*this, &Application::startBattle);
}

}  // namespace qor
