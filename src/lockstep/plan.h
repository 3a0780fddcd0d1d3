#pragma once

#include "campaign/levels.h"
#include "lockstep/engine.h"
#include "lockstep/room.h"

namespace qor {

// Everything that is needed to start a battle, against the computer or another player.
struct BattlePlan {
    BattleEngine::Setup setup;
    int ownSide = 0;  // index in `setup.players` of the player at this screen
    std::unique_ptr<ISynchronizationModule> synchronization;
    IRoomProxy* room = nullptr;  // null unless it is a multiplayer battle
    Dispatcher::Pace pace = Dispatcher::SINGLEPLAYER;
    HumanPlayerSettings offered = {};
    bool showTutorial = false;
    bool isMultiplayer = false;
    bool isRecorded = false;  // replays a recorded battle, which the player can only watch
};

// The human player is the first of the setup's players.
BattleEngine::Setup setupOf(const ChosenLevel& chosen, const std::string& humanName);
BattlePlan planOf(const ChosenLevel& chosen, const std::string& humanName, Timers& timers);

}  // namespace qor
