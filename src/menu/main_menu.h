#pragma once

#include "campaign/levels.h"
#include "menu/background.h"
#include "menu/loading_popup.h"
#include "menu/screen.h"
#include "menu/toolbar.h"
#include "online/online.h"
#include "sound/sound_engine.h"
#include "store/options.h"
#include "store/profile.h"

namespace qor {

struct QORMenuScreens {
    enum Id {
        MAIN_MENU,
        MULTIPLAYER_LOBBY,
        MULTIPLAYER_CREATE_NEW_GAME,
        MULTIPLAYER_GAME_SETUP_HOST,
        MULTIPLAYER_GAME_SETUP_JOIN,
        OPTIONS,
        SINGLEPLAYER,
        SINGLEPLAYER_PREPARE_TO_BATTLE,
        HELP,
        AVATAR_CREATOR
    };
};

// Where the player is in the menus, and what he chose there. It outlives them: they end with each battle.
struct GameScreensModel {
    QORMenuScreens::Id currentScreen = QORMenuScreens::MAIN_MENU;
    const LevelVO* levelForDetail = nullptr;
    size_t difficulty = 0;  // of this level, and of the next one that is opened
    QORMenuScreens::Id afterLogin = QORMenuScreens::MAIN_MENU;
};

// What the program shares with its menus.
struct ProgramForMenus {
    GameScreensModel& screens;
    ISoundEngine& sounds;
    OptionsModel& options;
    OptionsPersistenceModel& optionsKeeper;
    const ProfileModel& profile;
    Online& online;
};

// The menus: a background, one screen, and the bar above it. Nobody else changes the screen.
class QORMainMenu : public Container, public ProgramForMenus {
public:
    // It opens where the player was.
    explicit QORMainMenu(const ProgramForMenus& program);

    // The screen that shows leaves first. Who asks again meanwhile comes to the later one. The lobby needs an
    // account: who has none logs in first.
    void _gotoScreen(QORMenuScreens::Id screen);
    // Over the screen and the bar, instead of the one before. None: they are seen again.
    void _showPopup(Own<MenuScreen> popup);
    void _closePopup();  // or what the bar has opened, or waits no longer to be let into a game

    // Over everything, while something is awaited without which nothing goes on.
    void _showLoading(bool on);

    Signal<const ChosenLevel&> _singleplayerLevelRequested;

private:
    void onClick(PointerEvent& event);
    void showRequested();
    void onLogin();
    void onLogout();
    void onUselessLobby();
    void onSetUpEntered();
    void onSetUpLeft() { _gotoScreen(QORMenuScreens::MULTIPLAYER_LOBBY); }

    MenuBackground m_background;
    Container m_screenHolder;
    ToolbarView m_toolbar;
    Own<MenuScreen> m_screen, m_popup;
    Own<LoadingPopup> m_loading;
    FilledRectangle m_shield;  // where a click has just taken something away
    QORMenuScreens::Id m_requested;
};

}  // namespace qor
