/*
 * Asks for the name of a new game and creates it. The name field holds a suggestion made from the
 * profile name, which onFocus clears and onBlur puts back, so the two must compare with the same
 * m_suggestedName. Enter in the field takes the same path as the button. The screen doesn't open
 * the next one itself: QORMainMenu does so on _setUpEntered.
 */
#include "base/texts.h"
#include "display/stage.h"
#include "menu/main_menu.h"

namespace qor {
namespace {

constexpr MenuPlace NAME{{100, 272}, {100, 182}, {100, 272}, {228, 272}},
    BACK{{100, 596}, {100, 506}, {100, 596}, {228, 596}},
    CREATE_TOP_RIGHT{{922, 596}, {922, 506}, {922, 596}, {1050, 596}};

}  // namespace

class ScreenMultiplayerCreateGame : public MenuScreen {
public:
    explicit ScreenMultiplayerCreateGame(QORMainMenu& menu)
        : MenuScreen(menu), m_suggestedName(menu.profile._profileName + "'s game") {
        addAt(m_name, NAME.current());
        m_name.input.focusIn.add(*this, &ScreenMultiplayerCreateGame::onFocus);
        m_name.input.focusOut.add(*this, &ScreenMultiplayerCreateGame::onBlur);
        m_name.input.keyDown.add(*this, &ScreenMultiplayerCreateGame::onKey);
        // Called directly, so that an empty field shows the suggestion from the start.
        onBlur();

        addButtonWithSound(SMALL_BUTTON, "Back", BACK,
                           [&menu] { menu._gotoScreen(QORMenuScreens::MULTIPLAYER_LOBBY); });
        m_create = &addButtonWithSound(LARGE_BUTTON, "Create Game", CREATE_TOP_RIGHT, [this] { create(); });
        // The place names the right edge: at x = 922, a button 200 wide moves to 722.
        m_create->x -= m_create->width();

        addTitle("title_create_game");
    }

private:
    void onFocus() {
        if (m_name.input.text() != m_suggestedName) return;
        m_name.input.setText("");
        m_name._setInputTextColorNormal();
    }
    void onBlur() {
        if (!m_name.input.text().empty()) return;
        m_name.input.setText(m_suggestedName);
        m_name._setInputTextColorDefault();
    }
    void onKey(KeyEvent& event) {
        if (event.code == Key::ENTER) m_create->clicked();
    }

    void create() {
        // Giving up the focus first lets onBlur refill an emptied field before its text is read.
        stage()->input.focus(nullptr);
        const std::string wanted = m_name.input.text();
        Multiplayer& games = m_menu.online.multiplayer;
        if (!_isNullOrEmpty(wanted) && !games._isInGame()) games._createGame(wanted);
    }

    const std::string m_suggestedName;
    FormTextField m_name{"Game name", ""};
    MenuButton* m_create;
};

Own<MenuScreen> newCreateGameScreen(QORMainMenu& menu) { return make<ScreenMultiplayerCreateGame>(menu); }

}  // namespace qor
