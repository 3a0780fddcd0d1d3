#pragma once

#include <map>
#include <string>
#include <vector>

#include "battle/coordinator.h"
#include "battle/counted_flag.h"
#include "battle/gui_notifier.h"
#include "battle/portals/portal_units.h"
#include "campaign/levels.h"
#include "display/global_stage.h"
#include "gui/alerts.h"
#include "gui/avatar_sprite.h"
#include "lockstep/engine.h"
#include "lockstep/room.h"
#include "sound/sound_engine.h"
#include "stage/battle_view.h"
#include "store/options.h"

namespace qor {

struct ProgramServices {
    Timers& timers;  // these timers continue while the battle is paused
    ISoundEngine& sounds;
    OptionsModel& options;
    OptionsPersistenceModel& optionsKeeper;
    IAvatarCacheModel& avatars;
    IAlerts& alerts;
};

struct BattleGuiSetup : ProgramServices {
    BattleEngine& engine;
    GuiNotifier& notifier;
    BattleView& view;
    GlobalStage& stage;
    IRoomProxy& room;                      // for messages to the opponent: see `PlayerMessage`
    const HumanPlayerSettings level = {};  // which panels the player has in this level
    const bool isMultiplayer = false;
    const bool isRecorded = false;  // true while watching a recorded battle
};

// Connects the panels of a battle with the simulation and with each other. Panels may read the simulation's
// state, but must use order() to change it.
class BattleGui : public BattleGuiSetup {
public:
    BattleGui(const BattleGuiSetup& parts, int localPlayer);

    LogicalWorld& world;
    Player& player;  // the local player
    Player& opponent;
    GuiCoordinator panels;

    PortalUnitsContainer& portalUnits(const std::string& factory) { return m_portalUnits.at(factory); }

    // Returns the size of the battlefield's visible part, in pixels.
    static IntPoint viewSize();

    bool isMine(const Entity& entity) const;
    void order(const IOperation& operation) { engine._getDispatcher()._acceptOperation(operation); }
    // Returns an id for a new order. Notifications about the order contain it.
    std::string newTransactionId();

    Signal<const IUserData&> _gstageSomethingSelected;  // the player has selected a single tower or unit
    Signal<> _gstageNothingSelected;
    // Emit this to show the outline of an ordered tower until its construction begins.
    Signal<const std::string& /*transaction*/, const std::string& /*picture*/, IntPoint> _gStageDrawContour;
    // Emit this to show a tower's range in place of the previous tower's.
    Signal<Entity&> _towerShowRangeAsked;
    Signal<> _towerHideRangeAsked;

    // Emit this to let the player choose a cell for a new tower.
    Signal<const BaseEntityFactory&> _cursorActivationRequired;
    Signal<> _cursorDeativationRequired;
    Signal<GridPoint> _buildPlaceChosen;  // the chosen cell, even if the tower can't be built there

    Signal<IntPoint> _minimapPositionChanged;      // screen position of the battlefield's upper left corner
    Signal<IntPoint> _minimapMoveCameraRequested;  // emit this to centre the camera on a position
    Signal<bool> _checkpointsStartedDrag;          // true when a waypoint drag begins, false when it ends

    Signal<const std::string& /*name*/> _reportUserRequested;  // the player reports an offensive avatar
    CountedFlag paused;                                        // multiplayer battles ignore this flag
    CountedFlag pointerBlocked;                                // while set, the panels ignore the pointer
    Signal<bool /*won*/> _battleDecided;
    Signal<> _gaveUp;

private:
    std::map<std::string, PortalUnitsContainer> m_portalUnits;  // keys: names of unit factories
    int m_lastTransaction = 0;
};

}  // namespace qor
