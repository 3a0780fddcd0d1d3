#pragma once

#include <string>

namespace qor {

// The server paths of a build mode, chosen with `cmake -DQOR_MODE=DEVELOP`, for example. A game can only use
// servers with the same paths.
struct BuildMode {
    std::string gateway, rooms, avatars;  // URL paths; `rooms` is followed by the game's id and "/"
    // The default server.
    const char* server = "https://localhost:8400/";
};
const BuildMode& buildMode();

}  // namespace qor
