#pragma once

#include "base/signal.h"
#include "display/container.h"

namespace qor {

// Shows uncaught errors above everything else. A click copies the text of an error and removes it.
class ErrorTexts : public Container {
public:
    void show(const UncaughtError& error);
};

}  // namespace qor
