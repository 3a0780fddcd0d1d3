#pragma once

#include "display/bitmap.h"
#include "display/symbol.h"

namespace qor {

// Dims the screen while something is awaited. Nothing beneath can be pressed.
class LoadingPopup : public Container {
public:
    LoadingPopup();
};

}  // namespace qor
