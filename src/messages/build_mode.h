#pragma once

#include <string>

namespace qor {

// Server paths for each kind of build, chosen by `cmake -DQOR_MODE=DEVELOP`. Games find only servers whose
// build uses the same paths.
struct BuildMode {
    std::string gateway, rooms, avatars;  // the path of a room continues with the game's id and "/"
    // Used by players who haven't chosen a server, for its chat too.
    const char* server = "https://localhost:8400/";
};
const BuildMode& buildMode();

}  // namespace qor
