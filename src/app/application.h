#pragma once

#include <set>
#include <string>

#include "app/error_texts.h"
#include "battle/module.h"
#include "display/main_loop.h"
#include "display/root_sprite.h"
#include "menu/alerts.h"
#include "menu/main_menu.h"
#include "online/battle_log.h"
#include "online/online.h"
#include "sound/music_engine.h"
#include "store/cookies.h"

namespace qor {

// The whole game: the menus or a battle, and messages above them.
class Application : public Listener {
public:
    // If `output` is null, the game is silent, and `sounds` may be empty.
    Application(MainLoop& loop, Stage& stage, Mixer* output, SoundDictionary sounds, CookieModel& store,
                AnalyticsTracker tracker = AnalyticsTracker());
    ~Application();

    // Starts a level, even if it is locked. Throws ArgumentError if the level or difficulty doesn't exist.
    void _playLevel(const std::string& level, const std::string& difficulty) {
        openLevel(findLevel(level, difficulty));
    }

    // Records all later battles on the server while the player is logged in, and shows their ids.
    void _logBattles();
    bool _isLogging() const { return m_log && !m_log->_isSent(); }
    // Replays the recorded battle with this id.
    void _showAgain(const std::string& id);

    BattleModule* battle() { return m_battle.get(); }
    QORMainMenu* menu() { return m_menu.get(); }

private:
    void begin(Qor_BetaSprite& root, bool isStoreDamaged);
    void openMenu();
    void openLevel(const ChosenLevel& level);
    void saveResult(const std::vector<BattleRecordFromCounter>& records);
    void trackMultiplayerEnd(const std::vector<BattleRecordFromCounter>& records);
    void openMultiplayerBattle();
    void onMultiplayerBattleLoaded();
    void openBattle(BattlePlan plan, QORMenuScreens::Id screenAfterBattle);
    void setFrameRate(int framesPerSecond);
    void startBattle();
    void endBattle();
    void logBattle(const RecordedBattleSetup& origin);
    void logOrders();
    void openReplay(const RecordedBattleSetup& origin, const Operations& orders);
    void showReplayError(const std::string& reason);
    void frame() { m_online.poll(); }
    void onKey(KeyEvent& event);
    void showError(UncaughtError& error);
    void report(const std::string& error, const std::string& kind = {});
    void reportBattle(const std::string& error);
    void showSaveError(const std::string& reason);

    void changeEffectsVolume(double volume) { m_effects._setVolume(volume); }
    void changeMusicVolume(double volume) { m_music._setVolume(volume); }
    void mute(bool muted);

    MainLoop& m_loop;
    SoundDictionary m_sounds;
    SoundEngine m_effects;
    MusicEngine m_music;
    OptionsModel m_options;
    OptionsPersistenceModel m_savedOptions;
    ProfileModel m_profile;
    GameScreensModel m_screens;
    std::optional<ChosenLevel> m_level;  // the last started level

    // Layers of the window, from back to front
    Container m_modules;
    AlertPopupView m_alerts;
    ErrorTexts m_errors;
    std::set<std::string> m_reportedErrors;

    Online m_online;
    std::unique_ptr<BattleLog> m_log;
    std::unique_ptr<BattleLogLoader> m_replay;
    Own<QORMainMenu> m_menu;
    Own<BattleModule> m_battle;
    Qor_BetaSprite m_root;
};

}  // namespace qor
