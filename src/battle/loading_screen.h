#pragma once

#include "display/bitmap.h"
#include "display/symbol.h"
#include "display/text_field.h"

namespace qor {

// Shows the progress while a battle is loading.
class ScreenLoadingPrepareToGame : public Container {
public:
    ScreenLoadingPrepareToGame();

    void _setProgressBar(int percent);
    void _waitForOthers();  // tells the player that the opponent isn't ready yet

private:
    Own<Clip> m_art;
    TextField m_waiting{DISPLAY_FONT, 18, 0xFFFFFF};
};

}  // namespace qor
