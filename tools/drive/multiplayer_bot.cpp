/*
 * Steers the game by pressing what the current screen offers: takeNextStep() looks at the screen
 * anew in each call and makes one small move. A press that fails is no error here, but a sign that
 * something else is shown, so the next choice is tried. Apart from its random numbers, the bot
 * remembers just whether this battle has a scripted player; the menu resets that.
 */
#include "tools/drive/multiplayer_bot.h"

#include "base/errors.h"

namespace qor {

bool MultiplayerBot::tryToPress(const std::string& at) {
    try {
        m_driver.run("click " + at);
        return true;
    } catch (const Error&) {
        return false;
    }
}

void MultiplayerBot::takeNextStep() {
    if (tryToPress("\"Ok\"")) return;
    QORMainMenu* const menu = m_driver.game().menu();
    if (!menu) return fight();
    m_hasScriptedPlayer = false;
    if (m_driver.isShown("loading")) return;
    if (menu->online.account._isAnonymous()) return logIn();
    if (m_driver.isShown("\"Refresh\"")) return findGame();
    // In one of 200 calls the bot skips these two buttons and tries the ones below, so it doesn't
    // wait forever in a game that never starts.
    const bool isPatient = randomBelow(200) > 0;
    if (isPatient && (tryToPress("\"ready\"") || tryToPress("\"Start Game\""))) return;
    tryToPress("\"Create Game\"") || tryToPress("\"Multiplayer\"") || tryToPress("\"Back\"");
}

// Chooses at random between login and registration: an earlier registration may have succeeded although its
// response didn't arrive.
void MultiplayerBot::logIn() {
    m_driver.run("key ESCAPE");
    if (!tryToPress("\"Multiplayer\"")) return void(tryToPress("\"Back\""));
    const auto enter = [this](const std::string& text) {
        m_driver.run("type " + text);
        m_driver.run("key ENTER");
    };
    const bool isNamed = !m_driver.game().menu()->online.account._lastName().empty();
    // The random choice comes before the press, so the registration is opened only when it is
    // wanted.
    const bool isNew = !isNamed && randomBelow(2) == 0 && tryToPress("\"Registration\"");
    if (!isNamed) enter(m_name);
    if (isNew) enter(m_name + "@example.org");
    if (isNew) enter("secret");
    enter("secret");
}

void MultiplayerBot::findGame() {
    const auto& games = m_driver.game().menu()->online.multiplayer._lobbyGames();
    if (!games.empty() && tryToPress('"' + games[randomBelow(games.size())]->MatchName + '"'))
        tryToPress("\"Join\"");
    else
        tryToPress(randomBelow(10) == 0 ? "\"Host\"" : "\"Refresh\"");
}

// Lets a scripted player fight multiplayer battles, and leaves battles against the computer.
void MultiplayerBot::fight() {
    const BattleGui* const gui = m_driver.game().battle()->gui();
    if (!gui) return;
    // std::exchange() returns the old flag while setting it, so the scripted player is requested
    // once per battle.
    if (!gui->isMultiplayer)
        tryToPress("\"Accept\"") || tryToPress("\"Exit Game\"") || tryToPress("GUI_Menu_In_Game_Settings");
    else if (!std::exchange(m_hasScriptedPlayer, true))
        m_driver.run("scriptedPlayer steady 1 0");
}

}  // namespace qor
