/*
 * Builds the first screen of the menus: a title, three large buttons, an avatar button for players
 * who are logged in, and a sliding picture on one screen type. The constructor starts the entry
 * tweens, and _fadeOut plays their counterpart before the menu may replace the screen. The three
 * buttons are kept in an array because both animations walk through them with the same staggered
 * delay.
 */
#include "display/tween.h"
#include "menu/main_menu.h"

namespace qor {
namespace {

constexpr MenuPlace LOGO{{0, 72}, {0, 33}, {0, 72}, {0, 72}};
constexpr MenuPlace MULTIPLAYER{{124, 248}, {124, 233}, {124, 248}, {124, 248}},
    PRACTICE{{124, 342}, {124, 327}, {124, 342}, {124, 342}},
    OPTIONS{{124, 436}, {124, 421}, {124, 536}, {124, 436}}, AVATAR{{2, 40}, {2, 40}, {2, 40}, {2, 40}};

const MenuButtonStyle AVATAR_BUTTON{
    {{"AvatarCreator_Closed_Normal", "AvatarCreator_Closed_Over", "AvatarCreator_Closed_Down"}},
    14,
    {70, 15}};

constexpr Point PATROL{124, 428};  // only 1024x912 screens show this picture

constexpr int FADE_FRAMES = 15, BUTTON_DELAY_FRAMES = 3;

}  // namespace

class ScreenMainMenu : public MenuScreen {
public:
    explicit ScreenMainMenu(QORMainMenu& menu)
        : MenuScreen(menu),
          m_buttons{
              &addButtonWithSound(MAIN_MENU_BUTTON, "Multiplayer", MULTIPLAYER,
                                  [&menu] { menu._gotoScreen(QORMenuScreens::MULTIPLAYER_LOBBY); }),
              &addButtonWithSound(MAIN_MENU_BUTTON, "Practice", PRACTICE,
                                  [&menu] { menu._gotoScreen(QORMenuScreens::SINGLEPLAYER); }),
              &addButtonWithSound(MAIN_MENU_BUTTON, "Options", OPTIONS,
                                  [&menu] { menu._gotoScreen(QORMenuScreens::OPTIONS); }),
          } {
        m_title = &addTitle("logo", LOGO.current());
        // The title is only a picture, so it must not catch clicks meant for what lies under it.
        m_title->pointerEnabled = m_title->childrenPointerEnabled = false;
        for (int i = 0; i < 3; ++i) {
            m_buttons[i]->alpha = 0;
            // The buttons start at frames 0, 3 and 6, so the last is fully visible after 21
            // frames.
            tween(*m_buttons[i], FADE_FRAMES, {{&DisplayObject::alpha, 1}},
                  {.delay = i * BUTTON_DELAY_FRAMES});
        }
        if (!menu.online.account._isAnonymous()) addAvatar();
        if (SettingsMaster::_screenType == ScreenType::_1024x912) addPatrol();
    }

    void _fadeOut(std::function<void()> gone) override {
        m_title->_fadeOut();
        // Only the last button carries the callback: it starts at frame 6 and ends at 21, when the
        // other buttons and the picture, which ends at 15, are done. Thus gone is also moved just
        // once, in the final pass.
        for (int i = 0; i < 3; ++i)
            tween(*m_buttons[i], FADE_FRAMES, {{&DisplayObject::x, -200}, {&DisplayObject::alpha, 0}},
                  {.delay = i * BUTTON_DELAY_FRAMES, .done = i == 2 ? std::move(gone) : nullptr});
        if (m_patrol) tween(*m_patrol, FADE_FRAMES, {{&DisplayObject::x, SettingsMaster::_screenWidth}});
    }

private:
    void addAvatar() {
        MenuButton& button = addButtonWithSound(AVATAR_BUTTON, "Create avatar", AVATAR, [this] {
            m_menu._gotoScreen(QORMenuScreens::AVATAR_CREATOR);
        });
        Avatar& own = m_menu.online.avatars._getAvatar(m_menu.profile._profileName);
        AvatarSprite& picture = button.addOwned(make<AvatarSprite>(own, 50));
        picture.x = picture.y = 1;
    }

    void addPatrol() {
        m_patrol = &addOwned(makeSymbol("patrol"));
        m_patrol->pointerEnabled = m_patrol->childrenPointerEnabled = false;
        // Starts just beyond the left edge and slides in to x = 124 over 30 frames.
        m_patrol->x = -m_patrol->width();
        m_patrol->y = PATROL.y;
        tween(*m_patrol, 2 * FADE_FRAMES, {{&DisplayObject::x, PATROL.x}});
    }

    TitleSlider* m_title;
    std::array<MenuButton*, 3> m_buttons;
    // Stays null on other screen types, so _fadeOut tests it before use.
    Clip* m_patrol = nullptr;
};

Own<MenuScreen> newMainScreen(QORMainMenu& menu) { return make<ScreenMainMenu>(menu); }

}  // namespace qor
