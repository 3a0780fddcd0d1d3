#pragma once

#include <string>

namespace qor {

// For whom a build is made: `cmake -DQOR_MODE=DEVELOP`. Its game and its server know each other by the same
// paths, and don't find those of another mode.
struct BuildMode {
    std::string gateway, rooms, avatars;  // on the server; a room's path ends with the game's id and "/"
    // With its chat, for players who have named none.
    const char* server = "https://localhost:8400/";
};
const BuildMode& buildMode();

}  // namespace qor
