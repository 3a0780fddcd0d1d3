/*
 * Shows the help as two pages, both children of one symbol, and turns between them. The
 * constructor ends by calling show for the first page and the turn buttons call it again, so show
 * alone decides what is visible. Back asks the menu for the main screen.
 */
#include "display/settings.h"
#include "display/tween.h"
#include "menu/main_menu.h"

namespace qor {
namespace {

constexpr MenuPlace PAGES{{270, 225}, {270, 135}, {270, 225}, {398, 225}},
    BACK{{100, 596}, {100, 506}, {100, 596}, {228, 596}},
    TURN{{100, 532}, {100, 442}, {100, 532}, {228, 532}};

constexpr int FADE_FRAMES = 10;

}  // namespace

class ScreenHelp : public MenuScreen {
public:
    explicit ScreenHelp(QORMainMenu& menu)
        : MenuScreen(menu),
          m_pages(makeSymbol("_MainMenu_Help_Screen")),
          m_next(addButtonWithSound(SMALL_BUTTON, "Next", TURN, [this] { show("_attack"); })),
          m_previous(addButtonWithSound(SMALL_BUTTON, "Prev", TURN, [this] { show("_defence"); })) {
        if (SettingsMaster::_screenType == ScreenType::_1280x752)
            addOwned(make<FilledRectangle>(0xCC000000), 0);
        addAt(*m_pages, PAGES.current());
        addButtonWithSound(SMALL_BUTTON, "Back", BACK,
                           [&menu] { menu._gotoScreen(QORMenuScreens::MAIN_MENU); });
        show("_defence");
    }

private:
    void show(std::string_view page) {
        for (DisplayObject* each : m_pages->children()) each->alpha = 0;
        DisplayObject& shown = *m_pages->child(page);
        m_pages->add(shown);
        tween(shown, FADE_FRAMES, {{&DisplayObject::alpha, 1}});
        // Both turn buttons stand at the same place, TURN, so exactly one may be visible:
        // "_defence" gives Next, and "_attack" gives Prev.
        m_next.visible = page == "_defence";
        m_previous.visible = !m_next.visible;
    }

    Own<Clip> m_pages;
    MenuButton &m_next, &m_previous;
};

Own<MenuScreen> newHelpScreen(QORMainMenu& menu) { return make<ScreenHelp>(menu); }

}  // namespace qor
