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

// Remembers the player's screen and choices in the menus, which are destroyed when a battle begins.
struct GameScreensModel {
    QORMenuScreens::Id currentScreen = QORMenuScreens::MAIN_MENU;
    const LevelVO* levelForDetail = nullptr;
    size_t difficulty = 0;  // index of the last chosen difficulty
    QORMenuScreens::Id afterLogin = QORMenuScreens::MAIN_MENU;
};

struct ProgramForMenus {
    GameScreensModel& screens;
    ISoundEngine& sounds;
    OptionsModel& options;
    OptionsPersistenceModel& optionsKeeper;
    const ProfileModel& profile;
    Online& online;
};

// The menus: a background, the current screen, and the toolbar above it.
class QORMainMenu : public Container, public ProgramForMenus {
public:
    // Opens `program.screens.currentScreen`.
    explicit QORMainMenu(const ProgramForMenus& program);

    // Changes the screen once the present one has faded out; until then, a later call replaces the earlier
    // one. The lobby opens the login first if the player isn't logged in.
    void _gotoScreen(QORMenuScreens::Id screen);
    // Replaces the previous popup. Null only closes it.
    void _showPopup(Own<MenuScreen> popup);
    // Closes the popup or the toolbar's panel. While the player waits to join a game, cancels that instead.
    void _closePopup();

    // The loading animation blocks the menus.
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
    FilledRectangle m_shield;  // keeps a double click from pressing a button of the next screen
    QORMenuScreens::Id m_requested;
};

}  // namespace qor
