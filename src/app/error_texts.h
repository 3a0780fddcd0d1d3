#pragma once

#include "base/signal.h"
#include "display/container.h"

namespace qor {

// What nobody caught, over everything else. A click copies such a text and takes it away.
class ErrorTexts : public Container {
public:
    void show(const UncaughtError& error);
};

}  // namespace qor
