#pragma once

#include <string>

#include "campaign/progress.h"

namespace qor {

// Who plays.
struct ProfileModel {
    std::string _profileName = "player";  // his side's name in battles
    SingleplayerProgress _singleplayerProgress;
};

}  // namespace qor
