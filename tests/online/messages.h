#pragma once

#include "messages/messages.h"

namespace qor {

// While an object of this type exists, the types of all messages between game and server are registered.
struct Messages {
    Messages() { registerMessages(); }
    ~Messages() { amf::aliases().reset(); }
};

}  // namespace qor
