#pragma once

#include "battle/gui.h"
#include "display/symbol.h"

namespace qor {

// Tells the player over everything else that the battle is won, or lost.
class EndPicture : public Container {
public:
    explicit EndPicture(BattleGui& gui);

private:
    void onDecided(bool won);

    const BattleGui& m_gui;
    Own<Clip> m_picture;
};

}  // namespace qor
