#pragma once

#include "gui/menu_button.h"

namespace qor {

class QORMainMenu;

// The black bar along the top of the menus.
class ToolbarView : public Container {
public:
    explicit ToolbarView(QORMainMenu& menu);

private:
    CustomButton& addButton(const char* caption, std::function<void()> onClick);
    void showWhoPlays();

    QORMainMenu& m_menu;
    Box m_ground;
    CustomButton* m_login;
};

}  // namespace qor
