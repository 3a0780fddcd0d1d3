#pragma once

#include "gui/menu_button.h"

namespace qor {

// The black bar along the top of the menus. All behind its buttons needs the lobby.
class ToolbarView : public Container {
public:
    explicit ToolbarView(std::function<void()> lobbyNeeded);

private:
    CustomButton& addButton(const char* caption, std::function<void()> onClick);

    Box m_ground;
};

}  // namespace qor
