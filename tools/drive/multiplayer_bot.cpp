#include "tools/drive/multiplayer_bot.h"

#include "base/errors.h"

namespace qor {

bool MultiplayerBot::press(const std::string& at) {
    try {
        m_driver.run("click " + at);
        return true;
    } catch (const Error&) {
        return false;
    }
}

void MultiplayerBot::act() {
    if (press("\"Ok\"")) return;
    QORMainMenu* const menu = m_driver.game().menu();
    if (!menu) return fight();
    m_isHelped = false;
    if (m_driver.isShown("loading")) return;
    if (menu->online.account._isAnonymous()) return logIn();
    if (m_driver.isShown("\"Refresh\"")) return findGame();
    const bool isPatient = any(200) > 0;
    if (isPatient && (press("\"ready\"") || press("\"Start Game\""))) return;
    press("\"Create Game\"") || press("\"Multiplayer\"") || press("\"Back\"");
}

// Into empty fields. He may not have heard whether the server knows him already.
void MultiplayerBot::logIn() {
    m_driver.run("key ESCAPE");
    if (!press("\"Multiplayer\"")) return void(press("\"Back\""));
    const auto enter = [this](const std::string& text) {
        m_driver.run("type " + text);
        m_driver.run("key ENTER");
    };
    const bool isNamed = !m_driver.game().menu()->online.account._lastName().empty();
    const bool isNew = !isNamed && any(2) == 0 && press("\"Registration\"");
    if (!isNamed) enter(m_name);
    if (isNew) enter(m_name + "@example.org");
    if (isNew) enter("secret");
    enter("secret");
}

void MultiplayerBot::findGame() {
    const auto& games = m_driver.game().menu()->online.multiplayer._lobbyGames();
    if (!games.empty() && press('"' + games[any(games.size())]->MatchName + '"'))
        press("\"Join\"");
    else
        press(any(10) == 0 ? "\"Host\"" : "\"Refresh\"");
}

// But not against the computer.
void MultiplayerBot::fight() {
    const BattleGui* const gui = m_driver.game().battle()->gui();
    if (!gui) return;
    if (!gui->isMultiplayer)
        press("\"Accept\"") || press("\"Exit Game\"") || press("GUI_Menu_In_Game_Settings");
    else if (!std::exchange(m_isHelped, true))
        m_driver.run("scriptedPlayer steady 1 0");
}

}  // namespace qor
