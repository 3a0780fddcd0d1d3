#pragma once

#include "display/bitmap.h"
#include "display/symbol.h"

namespace qor {

// Shows a loading animation, and blocks clicks behind it.
class LoadingPopup : public Container {
public:
    LoadingPopup();
};

}  // namespace qor
