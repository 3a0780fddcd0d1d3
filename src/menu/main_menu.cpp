/*
 * Runs the menus as one container that swaps screens. Requests from buttons and online signals go
 * through _gotoScreen, which notes the wanted screen, sets the background and lets the present
 * screen fade out; showRequested then builds the new one from the SCREENS table. m_requested is
 * what was last asked for, while screens.currentScreen is what is on show. Popups and the loading
 * animation are separate children, added above the screens.
 */
#include "menu/main_menu.h"

#include "display/tween.h"

namespace qor {
namespace {

constexpr int SHIELD_SIZE = 40, DOUBLE_CLICK_FRAMES = 8;

struct ScreenKind {
    QORMenuScreens::Id id;
    enum { SHARP, BLURRED, UNCHANGED } background;
    Own<MenuScreen> (*make)(QORMainMenu&);
    const char* path;  // reported to the page view counter
};
constexpr ScreenKind SCREENS[] = {
    {QORMenuScreens::MAIN_MENU, ScreenKind::SHARP, newMainScreen, "/menu"},
    {QORMenuScreens::MULTIPLAYER_LOBBY, ScreenKind::BLURRED, newLobbyScreen, "/menu/multiplayer/lobby"},
    {QORMenuScreens::MULTIPLAYER_CREATE_NEW_GAME, ScreenKind::BLURRED, newCreateGameScreen,
     "/menu/multiplayer/create_new_game"},
    {QORMenuScreens::MULTIPLAYER_GAME_SETUP_HOST, ScreenKind::BLURRED, newGameSetupScreen,
     "/menu/multiplayer/game_setup_host"},
    {QORMenuScreens::MULTIPLAYER_GAME_SETUP_JOIN, ScreenKind::BLURRED, newGameSetupScreen,
     "/menu/multiplayer/game_setup_join"},
    {QORMenuScreens::OPTIONS, ScreenKind::BLURRED, newOptionsScreen, "/menu/options"},
    {QORMenuScreens::SINGLEPLAYER, ScreenKind::BLURRED, newCampaignScreen, "/menu/singleplayer"},
    {QORMenuScreens::SINGLEPLAYER_PREPARE_TO_BATTLE, ScreenKind::UNCHANGED, newPrepareScreen,
     "/menu/singleplayer/singleplayer_prepare_to_battle"},
    {QORMenuScreens::HELP, ScreenKind::BLURRED, newHelpScreen, "/menu/help"},
    {QORMenuScreens::AVATAR_CREATOR, ScreenKind::SHARP, newAvatarCreator, "/menu/avatar_creator"},
};

// The result is dereferenced without a test for the end of the table, so a new Id needs its row in
// SCREENS.
const ScreenKind& kindOf(QORMenuScreens::Id id) {
    return *std::find_if(std::begin(SCREENS), std::end(SCREENS),
                         [id](const ScreenKind& kind) { return kind.id == id; });
}

}  // namespace

QORMainMenu::QORMainMenu(const ProgramForMenus& program)
    : ProgramForMenus(program), m_toolbar(*this), m_shield(SHIELD_SIZE, SHIELD_SIZE, 0) {
    add(m_background);
    add(m_screenHolder);
    add(m_toolbar);
    click.add(*this, &QORMainMenu::onClick);
    online.account._processing.add(*this, &QORMainMenu::_showLoading);
    online.account._loggedIn.add(*this, &QORMainMenu::onLogin);
    online.account._loggedOff.add(*this, &QORMainMenu::onLogout);
    online.services._lobbyIsUseless.add(*this, &QORMainMenu::onUselessLobby);
    online.multiplayer._processing.add(*this, &QORMainMenu::_showLoading);
    online.multiplayer._setUpEntered.add(*this, &QORMainMenu::onSetUpEntered);
    online.multiplayer._setUpLeft.add(*this, &QORMainMenu::onSetUpLeft);
    // m_screen is still null here, so the first screen is built at once, without waiting for a
    // fade.
    _gotoScreen(screens.currentScreen);
}

// A double click must not press a button of the next screen, so an invisible box catches the second click.
void QORMainMenu::onClick(PointerEvent& event) {
    // Goes on only if the click has taken its target off the stage, or if the target is a direct
    // child of the toolbar. Other clicks get no shield.
    if (event.target.stage() && event.target.parent() != &m_toolbar) return;
    // Centres the box on the pointer: a click at (300, 200) puts its corner at (280, 180).
    addAt(m_shield, {event.stagePosition.x - SHIELD_SIZE / 2, event.stagePosition.y - SHIELD_SIZE / 2});
    // The tween serves as a timer that takes the box away after 8 frames.
    tween(m_shield, DOUBLE_CLICK_FRAMES, {{&DisplayObject::alpha, 1}},
          {.done = [this] { remove(m_shield); }});
}

void QORMainMenu::_gotoScreen(QORMenuScreens::Id screen) {
    // Returns before m_requested changes, so the present screen stays under the login. onLogin
    // later reads afterLogin and continues to the lobby.
    if (screen == QORMenuScreens::MULTIPLAYER_LOBBY && online.account._isAnonymous()) {
        screens.afterLogin = screen;
        return _showPopup(newLoginPopup(*this));
    }
    m_requested = screen;
    online.tracker._logMenuScreenChanged(kindOf(screen).path);
    const auto background = kindOf(screen).background;
    if (background != ScreenKind::UNCHANGED) m_background.blur(background == ScreenKind::BLURRED);
    // The callback carries no screen id. showRequested reads m_requested when the fade ends, which
    // is how a later request wins.
    if (m_screen)
        m_screen->_fadeOut([this] { showRequested(); });
    else
        showRequested();
}

void QORMainMenu::showRequested() {
    // The new screen is built before the assignment destroys the old one, and its constructor
    // still sees the old currentScreen.
    m_screen = kindOf(m_requested).make(*this);
    m_screenHolder.add(*m_screen);
    screens.currentScreen = m_requested;
}

void QORMainMenu::_showPopup(Own<MenuScreen> popup) {
    m_popup = std::move(popup);
    if (m_popup) add(*m_popup);
}

void QORMainMenu::_closePopup() {
    // Order matters: waiting comes first, then the popup, and the toolbar's panel closes only if
    // there is neither.
    if (m_loading)
        return online.multiplayer._leaveGame();  // doesn't wait for the host, who might never answer
    m_popup ? _showPopup(nullptr) : m_toolbar._close();
}

void QORMainMenu::onLogin() {
    _showPopup(nullptr);
    _gotoScreen(screens.afterLogin);
}

void QORMainMenu::onLogout() {
    screens.afterLogin = QORMenuScreens::MAIN_MENU;
    _gotoScreen(screens.afterLogin);
}

void QORMainMenu::onSetUpEntered() {
    _gotoScreen(online.multiplayer._isHost() ? QORMenuScreens::MULTIPLAYER_GAME_SETUP_HOST
                                             : QORMenuScreens::MULTIPLAYER_GAME_SETUP_JOIN);
}

void QORMainMenu::_showLoading(bool on) {
    m_loading = on ? make<LoadingPopup>() : nullptr;
    if (m_loading) add(*m_loading);
}

void QORMainMenu::onUselessLobby() {
    // Tests m_requested, not currentScreen, so a change to the main menu that is still fading
    // isn't started again.
    if (m_requested != QORMenuScreens::MAIN_MENU && !online.multiplayer._isInGame())
        _gotoScreen(QORMenuScreens::MAIN_MENU);
}

}  // namespace qor
