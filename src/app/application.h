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

// The whole game on a stage: the menus or a battle, and messages over both. It runs the same in a window and
// in memory, in real time and faster.
class Application : public Listener {
public:
    // Without a mixer all is silent, and no sounds are needed.
    Application(MainLoop& loop, Stage& stage, Mixer* output, SoundDictionary sounds, CookieModel& store,
                AnalyticsTracker tracker = AnalyticsTracker());
    ~Application();

    // A level at once, whatever the player has unlocked. Throws ArgumentError for an unknown one.
    void _playLevel(const std::string& level, const std::string& difficulty) {
        play(findLevel(level, difficulty));
    }

    // From now on battles are logged on the server while the player is logged in. Each shows its id.
    void _logBattles();
    bool _isLogging() const { return m_log && !m_log->_isSent(); }
    // Such a battle, as it was fought.
    void _showAgain(const std::string& id);

    BattleModule* battle() { return m_battle.get(); }
    QORMainMenu* menu() { return m_menu.get(); }

private:
    void begin(Qor_BetaSprite& root, bool isStoreDamaged);
    void openMenu();
    void play(const ChosenLevel& level);
    void keepResult(const std::vector<BattleRecordFromCounter>& records);
    void countDuel(const std::vector<BattleRecordFromCounter>& records);
    void fight();
    void meetOpponent();
    void openBattle(BattlePlan plan, QORMenuScreens::Id wayBack);
    void setFrameRate(int framesPerSecond);
    void startBattle();
    void endBattle();
    void logBattle(const BattleOrigin& origin);
    void logOrders();
    void watch(const BattleOrigin& origin, const Operations& orders);
    void tellWhyNotShown(const std::string& reason);
    void frame() { m_online.poll(); }
    void onKey(KeyEvent& event);
    void showError(UncaughtError& error);
    void report(const std::string& error, const std::string& kind = {});
    void reportBattle(const std::string& error);
    void tellOfStore(const std::string& reason);

    void changeEffectsVolume(double volume) { m_effects._setVolume(volume); }
    void changeMusicVolume(double volume) { m_music._setVolume(volume); }
    void mute(bool muted);

    MainLoop& m_loop;
    SoundDictionary m_sounds;
    SoundEngine m_effects;
    MusicEngine m_music;
    OptionsModel m_options;
    OptionsPersistenceModel m_keptOptions;
    ProfileModel m_profile;
    GameScreensModel m_screens;
    std::optional<ChosenLevel> m_level;  // the latest

    // From bottom to top
    Container m_modules;
    AlertPopupView m_alerts;
    ErrorTexts m_errors;
    std::set<std::string> m_reportedErrors;

    Online m_online;
    std::unique_ptr<BattleLog> m_log;
    std::unique_ptr<LoggedBattle> m_logged;  // that is seen again
    Own<QORMainMenu> m_menu;
    Own<BattleModule> m_battle;
    Qor_BetaSprite m_root;
};

}  // namespace qor
