/*
 * Shows a player's name, avatar and one of two tabs, and lets the user look up another player by
 * name. load() starts a request to the statistics model, which answers through one of three
 * signals: the player has changed, doesn't exist, or couldn't be loaded. The tabs read the model
 * when they are built, so a new answer is shown by building the tab again. The search field shows
 * a hint as ordinary text while it is unused, and the search has to tell this hint from a name.
 */
#include "display/stage.h"
#include "display/tween.h"
#include "gui/lists/framed_panel.h"
#include "menu/community/bar_button.h"
#include "menu/community/popup_screen.h"
#include "menu/community/profile_tabs.h"
#include "menu/main_menu.h"

namespace qor {
namespace {

// On 1024x600 screens, the main panel is higher up, so that its content fits on the screen. The top panel
// then covers the main panel's title.
constexpr MenuPlace MAIN{{224, 52}, {224, 10}, {224, 52}, {351, 52}}, TOP{{7, 3}, {7, 3}, {7, 3}, {134, 3}},
    LEFT{{7, 52}, {7, 52}, {7, 52}, {134, 52}};
constexpr int MAIN_WIDTH = 793, MAIN_HEIGHT = 600, TOP_WIDTH = 1010, TOP_HEIGHT = 45, LEFT_WIDTH = 210,
              LEFT_HEIGHT = 340;

constexpr Point NAME{8, 5}, ALERT{403, 10}, SEARCH{709, 5}, OK{933, 5};  // positions in the top panel
constexpr int NAME_WIDTH = 390, ALERT_WIDTH = 300, ALERT_HEIGHT = 30, SEARCH_WIDTH = 220, SEARCH_HEIGHT = 35,
              SEARCH_MARGIN = 7;
constexpr Point AVATAR{5, 5}, PROFILE{1, 210}, MATCH_HISTORY{1, 242};  // positions in the left panel
constexpr int AVATAR_SIZE = 200, TAB_WIDTH = 208, TAB_HEIGHT = 30;

constexpr const char* PROPOSAL = "Jump to profile...";
constexpr int ALERT_FRAMES = 90, ALERT_FADE_FRAMES = 20;

}  // namespace

// Shows the statistics of the local player, or of a player found by name.
class PlayerProfilePopUp : public PopUpScreen {
public:
    explicit PlayerProfilePopUp(QORMainMenu& menu)
        : PopUpScreen(menu),
          m_statistics(menu.online.statistics),
          m_profile("Profile", TAB_WIDTH, TAB_HEIGHT, [this] { showProfile(); }),
          m_matchHistory("Match History", TAB_WIDTH, TAB_HEIGHT, [this] { showMatches(); }) {
        addAt(m_main, MAIN.current());
        addAt(m_top, TOP.current());
        addAt(m_left, LEFT.current());

        m_name.setText("Default player");
        m_name.setSize(NAME_WIDTH, m_name.height());
        m_top.addAt(m_name, NAME);
        m_alert.setSize(ALERT_WIDTH, ALERT_HEIGHT);
        m_alert.setAlign(TextField::Align::right);
        m_top.addAt(m_alert, ALERT);
        m_top.addAt(m_searchGround, SEARCH);
        // The field lies inside its ground with a margin of 7 on each side, which leaves 206 x 21
        // of 220 x 35.
        m_search.setSize(SEARCH_WIDTH - 2 * SEARCH_MARGIN, SEARCH_HEIGHT - 2 * SEARCH_MARGIN);
        m_search.setInput(InputRules{});
        m_top.addAt(m_search, {SEARCH.x + SEARCH_MARGIN, SEARCH.y + SEARCH_MARGIN});
        m_top.addAt(m_ok, OK);
        m_left.addAt(m_profile, PROFILE);
        m_left.addAt(m_matchHistory, MATCH_HISTORY);

        m_search.focusIn.add(*this, &PlayerProfilePopUp::beginSearch);
        m_search.focusOut.add(*this, &PlayerProfilePopUp::endSearch);
        m_search.keyDown.add(*this, &PlayerProfilePopUp::onKey);
        // The field is still empty, so this puts the hint into it.
        endSearch();

        m_statistics._changed.add(*this, &PlayerProfilePopUp::showPlayer);
        m_statistics._userNotExist.add(*this, &PlayerProfilePopUp::showNobody);
        m_statistics._loadingFault.add(*this, &PlayerProfilePopUp::showFault);
        // Fills the panel with what the model holds until the answer arrives. It calls showTab()
        // and not showProfile(), so this first view isn't counted.
        showTab(m_profile);
        showAvatar(menu.profile._profileName);
        // Comes after the signals are connected, so that an immediate answer is handled too.
        load(menu.profile._profileName);
    }

private:
    // Clears an old alert and covers the panel until the model answers. Each of the three handlers
    // replaces or hides the loading animation.
    void load(const std::string& player) {
        _showLoading();
        m_alert.setText("");
        m_statistics._changeRequested(player);
    }

    // Takes the name from the model's answer, not from the typed text. It goes back to the profile
    // tab even if the match history was open, and this also replaces a tab built from the player
    // before.
    void showPlayer() {
        _hideLoading();
        const std::string& player = m_statistics._getCurrent().ProfileName;
        m_name.setText(player);
        showAvatar(player);
        showProfile();
    }

    void showProfile() {
        showTab(m_profile);
        count("/playerProfile/profile/");
    }
    void showMatches() {
        showTab(m_matchHistory);
        count("/playerProfile/matchHistory/");
    }
    void count(const char* page) {
        m_menu.online.tracker._trackPageview(page + m_statistics._getCurrent().ProfileName);
    }

    void showAvatar(const std::string& player) {
        m_avatar = make<AvatarSprite>(m_menu.online.avatars._getAvatar(player), AVATAR_SIZE);
        m_left.addAt(*m_avatar, AVATAR);
    }

    // The player shown before stays on the panel, and only the alert appears.
    void showNobody() {
        _hideLoading();
        m_alert.setText("Player could not be found.");
        // The last fade may have left the alert invisible. It now stays for 90 frames and then
        // fades out within 20.
        m_alert.alpha = 1;
        tween(m_alert, ALERT_FADE_FRAMES, {{&DisplayObject::alpha, 0}}, {.delay = ALERT_FRAMES});
    }

    void showFault() { _showError("Unable to connect to server"); }

    // Selects one button and resets the other, then builds the tab's screen from the model's
    // current data. Tabs aren't kept, so a click on the selected tab builds it anew as well.
    void showTab(CustomButton& tab) {
        for (CustomButton* each : {&m_profile, &m_matchHistory})
            each->_setState(each == &tab ? CustomButton::STYLE_SELECTED : CustomButton::STYLE_NORMAL);
        m_tab = &tab == &m_profile ? newProfileScreen(m_menu) : newMatchHistoryScreen(m_menu);
        m_main.add(*m_tab);
    }

    void beginSearch() {
        // Clears the hint, but also a name left from before, so each search starts with an empty
        // field.
        m_search.setText("");
        m_search.setColor(0xFFFFFF);
    }
    void endSearch() {
        // A typed name stays when the focus moves on, for example to the OK button. The hint
        // returns only to an empty field.
        if (!m_search.text().empty()) return;
        m_search.setColor(0x666666);
        m_search.setText(PROPOSAL);
    }
    void onKey(KeyEvent& event) {
        if (event.code != Key::ENTER) return;
        search();
        // Emptied without the hint, because the field still has the focus and the user may type
        // the next name.
        m_search.setText("");
    }
    void search() {
        const std::string player = m_search.text();
        // OK can be clicked while the field shows the hint, which must not be searched for as a
        // name.
        if (!player.empty() && player != PROPOSAL) load(player);
    }

    ProfileStatisticsModel& m_statistics;
    GContainer m_main{MAIN_WIDTH, MAIN_HEIGHT}, m_top{TOP_WIDTH, TOP_HEIGHT}, m_left{LEFT_WIDTH, LEFT_HEIGHT};
    FilledRectangle m_searchGround{SEARCH_WIDTH, SEARCH_HEIGHT, 0xFF24253B};
    TextField m_name{DISPLAY_FONT, 24, 0xFFFFFF}, m_alert{DISPLAY_FONT, 14, 0xFF0000},
        m_search{DISPLAY_FONT, 14};
    // The stage is looked up at the click and not when the button is created, because the panel
    // isn't on a stage yet at that time.
    BarButton m_ok{"OK", [this] {
                       search();
                       stage()->input.focus(nullptr);
                   }};
    CustomButton m_profile, m_matchHistory;
    // The tab and the avatar are declared after the panels that show them, so they are destroyed
    // first.
    Own<Container> m_tab;
    Own<AvatarSprite> m_avatar;
};

Own<PopUpScreen> newPlayerProfilePopUp(QORMainMenu& menu) { return make<PlayerProfilePopUp>(menu); }

}  // namespace qor
