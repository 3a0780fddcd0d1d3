#pragma once

#include "battle/gui.h"
#include "display/symbol.h"

namespace qor {

// Shows the player that they have won or lost, in front of everything else. In multiplayer battles, `board`
// moves in front of the picture, because its announcement says why.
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
