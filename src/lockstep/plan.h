#pragma once

#include "campaign/levels.h"
#include "lockstep/engine.h"
#include "lockstep/room.h"

namespace qor {

// Everything that is needed to start a battle.
struct BattlePlan {
    BattleEngine::Setup setup;
    int ownSide = 0;  // index of the local player in `setup.players`
    std::unique_ptr<ISynchronizationModule> synchronization;
    IRoomProxy* room = nullptr;  // null unless this is a multiplayer battle
    Dispatcher::Pace pace = Dispatcher::SINGLEPLAYER;
    HumanPlayerSettings offered = {};
    bool showTutorial = false;
    bool isMultiplayer = false;
    bool isRecorded = false;  // the player only watches a recorded battle
};

// Both functions put the human player first in `Setup::players`.
BattleEngine::Setup setupOf(const ChosenLevel& chosen, const std::string& humanName);
BattlePlan planOf(const ChosenLevel& chosen, const std::string& humanName, Timers& timers);

}  // namespace qor
