#pragma once

#include "display/bitmap.h"
#include "display/symbol.h"
#include "display/text_field.h"

namespace qor {

// Covers all while a battle is prepared, and shows how far that is.
class ScreenLoadingPrepareToGame : public Container {
public:
    ScreenLoadingPrepareToGame();

    void _setProgressBar(int percent);
    void _waitForOthers();  // all is ready here

private:
    Own<Clip> m_art;
    TextField m_waiting{DISPLAY_FONT, 18, 0xFFFFFF};
};

}  // namespace qor
