#pragma once

#include "messages/messages.h"

namespace qor {

// Known as long as a test runs.
struct Messages {
    Messages() { registerMessages(); }
    ~Messages() { amf::aliases().reset(); }
};

}  // namespace qor
