#pragma once

#include "base/signal.h"
#include "display/container.h"

namespace qor {

// Shows uncaught errors above everything else. A click copies an error's text to the clipboard and removes
// the error.
class ErrorTexts : public Container {
public:
    void show(const UncaughtError& error);
};

}  // namespace qor
