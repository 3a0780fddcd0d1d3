#pragma once

#include <string>

#include "campaign/progress.h"

namespace qor {

class CookieModel;

// The local player's name, and the progress in practice levels, which all players of this machine share.
class ProfileModel : public Listener {
public:
    explicit ProfileModel(CookieModel& store);

    std::string _profileName = "player";         // also the name of the player's side in battles
    SingleplayerProgress _singleplayerProgress;  // each result is on disk when `_addResult` returns

private:
    void save();

    CookieModel& m_store;
    bool m_saving = false;
};

}  // namespace qor
