#pragma once

#include "campaign/levels.h"
#include "lockstep/engine.h"
#include "lockstep/room.h"

namespace qor {

// What a battle is made of, whoever stands on the other side.
struct BattlePlan {
    BattleEngine::Setup setup;
    int ownSide = 0;  // of the setup's players: whose screen it is
    std::unique_ptr<ISynchronizationModule> synchronization;
    IRoomProxy* room = nullptr;  // in which people meet
    Dispatcher::Pace pace = Dispatcher::SINGLEPLAYER;
    HumanPlayerSettings offered = {};
    bool showTutorial = false;
    bool betweenPeople = false;
    bool isRecorded = false;  // one can only watch it
};

// The human player comes first.
BattleEngine::Setup setupOf(const ChosenLevel& chosen, const std::string& humanName);
BattlePlan planOf(const ChosenLevel& chosen, const std::string& humanName, Timers& timers);

}  // namespace qor
