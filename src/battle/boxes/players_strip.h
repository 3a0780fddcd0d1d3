#pragma once

#include "battle/gui.h"
#include "display/symbol.h"
#include "display/text_field.h"
#include "gui/component.h"

namespace qor {

// Shows both players of a multiplayer battle with their lives, each on the side of their base.
class InfoBoxInGameProfile : public Component {
public:
    explicit InfoBoxInGameProfile(BattleGui& gui);

private:
    struct Layout;
    struct Side {
        const Player& player;
        TextField& lives;
    };
    static const Layout LEFT, RIGHT;

    void addSide(const Layout& layout, Player& player, IAvatarCacheModel& avatars);
    void refreshLives(int = 0);
    void onPanel(GuiCoordinator::Panel, bool);

    const GuiCoordinator& m_panels;
    std::vector<Side> m_sides;
};

}  // namespace qor
