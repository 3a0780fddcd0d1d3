#pragma once

#include "display/bitmap.h"
#include "display/symbol.h"
#include "display/text_field.h"

namespace qor {

// Covers the screen while a battle is loading, and shows the progress.
class ScreenLoadingPrepareToGame : public Container {
public:
    ScreenLoadingPrepareToGame();

    void _setProgressBar(int percent);
    void _waitForOthers();  // shows that only the opponent isn't ready

private:
    Own<Clip> m_art;
    TextField m_waiting{DISPLAY_FONT, 18, 0xFFFFFF};
};

}  // namespace qor
