#pragma once

#include "battle/gui.h"
#include "display/symbol.h"

namespace qor {

// Shows the player that they have won or lost. `board` contains the large announcements. In multiplayer
// battles, it moves in front of the picture, because an announcement says why the battle has ended.
class EndPicture : public Container {
public:
    EndPicture(BattleGui& gui, Container& board);

private:
    void onDecided(bool won);

    const BattleGui& m_gui;
    Container &m_board, m_boardPlace;
    Own<Clip> m_picture;
};

}  // namespace qor
