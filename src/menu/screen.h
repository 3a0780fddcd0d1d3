#pragma once

#include <functional>

#include "display/settings.h"
#include "gui/menu_button.h"
#include "gui/menu_parts.h"

namespace qor {

class QORMainMenu;

using MenuPlace = PerLayout<Point>;

// A full screen of the menus. It says to the menu where the player wants to go.
class MenuScreen : public Container {
public:
    explicit MenuScreen(QORMainMenu& menu) : m_menu(menu) {}

    // Calls back when all has left that moves out. Asked again meanwhile, it calls only the latest back.
    virtual void _fadeOut(std::function<void()> gone) { gone(); }

protected:
    MenuButton& addButton(const MenuButtonStyle& style, const char* caption, const MenuPlace& place,
                          std::function<void()> onClick);
    MenuButton& addLoudButton(const MenuButtonStyle& style, const char* caption, const MenuPlace& place,
                              std::function<void()> onClick);

    // Comes in above all that stands there by now.
    TitleSlider& addTitle(const char* drawing, std::optional<Point> place = {});

    QORMainMenu& m_menu;
};

// Each stands in a file of its own.
Own<MenuScreen> newMainScreen(QORMainMenu& menu);
Own<MenuScreen> newCampaignScreen(QORMainMenu& menu);
Own<MenuScreen> newPrepareScreen(QORMainMenu& menu);
Own<MenuScreen> newOptionsScreen(QORMainMenu& menu);
Own<MenuScreen> newHelpScreen(QORMainMenu& menu);
Own<MenuScreen> newAvatarCreator(QORMainMenu& menu);
Own<MenuScreen> newLobbyScreen(QORMainMenu& menu);
Own<MenuScreen> newCreateGameScreen(QORMainMenu& menu);
Own<MenuScreen> newGameSetupScreen(QORMainMenu& menu);  // of the host, and of who joined

// These open over the others, with empty fields.
Own<MenuScreen> newLoginPopup(QORMainMenu& menu);
Own<MenuScreen> newRegistrationPopup(QORMainMenu& menu);

}  // namespace qor
