#pragma once

#include <string>

#include "campaign/progress.h"

namespace qor {

class CookieModel;

// Who plays, and what has been won on this machine, whoever he was.
class ProfileModel : public Listener {
public:
    explicit ProfileModel(CookieModel& store);

    std::string _profileName = "player";  // his side's name in battles
    // Each result is kept before `_addResult` returns: nothing is shown as won that could be lost again.
    SingleplayerProgress _singleplayerProgress;

private:
    void save();

    CookieModel& m_store;
    bool m_saving = false;
};

}  // namespace qor
