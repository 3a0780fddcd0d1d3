#pragma once

#include "display/bitmap.h"
#include "display/symbol.h"

namespace qor {

// Covers all while a battle is prepared, and shows how far that is.
class ScreenLoadingPrepareToGame : public Container {
public:
    ScreenLoadingPrepareToGame();

    void _setProgressBar(int percent);

private:
    Box m_backdrop;
    Own<Clip> m_art;
};

}  // namespace qor
