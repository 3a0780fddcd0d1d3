/*
 * Builds the screen on which a single-player level is prepared, with a panel for its picture and
 * description, two difficulty toggles, and buttons to play or go back. The constructor lays out
 * the parts and ends with select(), which fills in texts and picture. Clicks on the toggles reach
 * the same method through onToggle(). The chosen index lives in menu.screens.difficulty, where the
 * Play handler reads it at the moment of the click.
 */
#include "menu/main_menu.h"

namespace qor {
namespace {

constexpr MenuPlace PANEL{{100, 280}, {100, 225}, {100, 304}, {228, 280}},
    LEVEL_TITLE{{100, 220}, {100, 192}, {100, 244}, {228, 220}},
    BACK{{100, 596}, {100, 506}, {100, 620}, {228, 596}},
    PLAY_TOP_RIGHT{{922, 596}, {922, 506}, {922, 620}, {1050, 596}};

constexpr Point ICON{11, 11}, DESCRIPTION{186, 12};  // positions in the level's panel
constexpr int DESCRIPTION_WIDTH = 624, DESCRIPTION_HEIGHT = 137;

}  // namespace

// Lets the player choose the difficulty of a level.
class ScreenSinglePlayerPrepareToBattle : public MenuScreen {
public:
    // menu.screens.levelForDetail must hold a level before this runs, and that level must outlive
    // the screen, because m_level is only a reference to it.
    explicit ScreenSinglePlayerPrepareToBattle(QORMainMenu& menu)
        : MenuScreen(menu), m_level(*menu.screens.levelForDetail), m_panel(makeSymbol("prepare_panel")) {
        addAt(m_levelTitle, LEVEL_TITLE.current());

        addAt(*m_panel, PANEL.current());
        for (const char* part : {"_easy", "_hard"}) {
            auto& toggle = dynamic_cast<Clip&>(*m_panel->child(part));
            toggle.handCursor = true;
            toggle.childrenPointerEnabled = false;
            toggle.click.add(*this, &ScreenSinglePlayerPrepareToBattle::onToggle);
            // The order matters: "_easy" gets index 0 and "_hard" index 1, which onToggle() and
            // select() use as indices of m_level.difficulties.
            m_toggles.push_back(&toggle);
        }
        m_description.setMultiline(DESCRIPTION_WIDTH, DESCRIPTION_HEIGHT);
        m_panel->addAt(m_description, DESCRIPTION);

        MenuButton& play = addButton(MEDIUM_BUTTON, "Play", PLAY_TOP_RIGHT, [&menu, this] {
            const ChosenLevel chosen{m_level, *m_level.difficulties[menu.screens.difficulty]};
            menu.online.tracker._trackSingleplayerStart(chosen);
            menu._singleplayerLevelRequested(chosen);
        });
        // PLAY_TOP_RIGHT is the button's right edge, but x is its left one. At 922, a button 150
        // wide moves to 772.
        play.x -= play.width();
        addButton(SMALL_BUTTON, "Back", BACK, [&menu] { menu._gotoScreen(QORMenuScreens::SINGLEPLAYER); });

        addTitle("title_practice");
        // The remembered index may come from a level with more difficulties: 1 becomes 0 if this
        // level has only one.
        select(menu.screens.difficulty < m_level.difficulties.size() ? menu.screens.difficulty : 0);
    }

private:
    void onToggle(PointerEvent& event) { select(event.currentTarget == m_toggles[0] ? 0 : 1); }

    void select(size_t difficulty) {
        m_menu.screens.difficulty = difficulty;
        for (size_t i = 0; i < m_toggles.size(); ++i) m_toggles[i]->showFrame(i == difficulty ? 2 : 1);
        const LevelDescription& shown = *m_level.difficulties[difficulty]->description;
        m_levelTitle.setText(shown.name);
        m_description.setText(shown.description);
        m_icon = makeSymbol(shown.pictureId);
        m_panel->addAt(*m_icon, ICON);
    }

    const LevelVO& m_level;
    TextField m_levelTitle{DISPLAY_FONT, 22, 0xFFFFFF};
    Own<Clip> m_panel;
    std::vector<Clip*> m_toggles;  // one for each difficulty
    TextField m_description{PLAIN_FONT, 16, 0xCCCCCC};
    Own<Clip> m_icon;
};

Own<MenuScreen> newPrepareScreen(QORMainMenu& menu) { return make<ScreenSinglePlayerPrepareToBattle>(menu); }

}  // namespace qor
