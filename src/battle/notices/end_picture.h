#pragma once

#include "battle/gui.h"
#include "display/symbol.h"

namespace qor {

// Tells the player over everything else that the battle is won, or lost. Between people the board tells why:
// it comes over the picture.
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
