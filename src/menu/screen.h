#pragma once

#include <functional>

#include "display/settings.h"
#include "gui/menu_button.h"
#include "gui/menu_parts.h"

namespace qor {

class QORMainMenu;

using MenuPlace = PerLayout<Point>;

// Base class of all screens and popups of the menus.
class MenuScreen : public Container {
public:
    explicit MenuScreen(QORMainMenu& menu) : m_menu(menu) {}

    // Calls `gone` when the closing animation has ended. If called again before that, only the latest
    // callback runs.
    virtual void _fadeOut(std::function<void()> gone) { gone(); }

protected:
    MenuButton& addButton(const MenuButtonStyle& style, const char* caption, const MenuPlace& place,
                          std::function<void()> onClick);
    MenuButton& addButtonWithSound(const MenuButtonStyle& style, const char* caption, const MenuPlace& place,
                                   std::function<void()> onClick);

    TitleSlider& addTitle(const char* drawing, std::optional<Point> place = {});

    QORMainMenu& m_menu;
};

Own<MenuScreen> newMainScreen(QORMainMenu& menu);
Own<MenuScreen> newCampaignScreen(QORMainMenu& menu);
Own<MenuScreen> newPrepareScreen(QORMainMenu& menu);
Own<MenuScreen> newOptionsScreen(QORMainMenu& menu);
Own<MenuScreen> newHelpScreen(QORMainMenu& menu);
Own<MenuScreen> newAvatarCreator(QORMainMenu& menu);
Own<MenuScreen> newLobbyScreen(QORMainMenu& menu);
Own<MenuScreen> newCreateGameScreen(QORMainMenu& menu);
Own<MenuScreen> newGameSetupScreen(QORMainMenu& menu);

Own<MenuScreen> newLoginPopup(QORMainMenu& menu);
Own<MenuScreen> newRegistrationPopup(QORMainMenu& menu);

}  // namespace qor
