#pragma once

#include "display/bitmap.h"
#include "display/symbol.h"

namespace qor {

// Dims the screen during loading, and keeps the pointer from everything below.
class LoadingPopup : public Container {
public:
    LoadingPopup();
};

}  // namespace qor
