#pragma once

#include <string>

#include "campaign/progress.h"

namespace qor {

class CookieModel;

// The local player's name, and the progress in practice levels.
class ProfileModel : public Listener {
public:
    explicit ProfileModel(CookieModel& store);

    std::string _profileName = "player";
    SingleplayerProgress _singleplayerProgress;  // each result is on disk when `_addResult` returns

private:
    void save();

    CookieModel& m_store;
    bool m_saving = false;
};

}  // namespace qor
