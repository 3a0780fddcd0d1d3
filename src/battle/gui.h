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

// Services of the program that battles use.
struct ProgramServices {
    Timers& timers;  // also run while the battle is paused
    ISoundEngine& sounds;
    OptionsModel& options;
    OptionsPersistenceModel& optionsKeeper;
    IAvatarCacheModel& avatars;
    IAlerts& alerts;
};

// The arguments for creating a `BattleGui`.
struct BattleGuiSetup : ProgramServices {
    BattleEngine& engine;
    GuiNotifier& notifier;
    BattleView& view;
    GlobalStage& stage;
    IRoomProxy& room;                      // for messages to the opponent: see `PlayerMessage`
    const HumanPlayerSettings level = {};  // which panels the level offers
    const bool isMultiplayer = false;
    const bool isRecorded = false;  // a recorded battle, which the player can only watch
};

// Connects the panels of a battle's screen with the battle and with each other. Panels may read the state of
// the battle, but change it only by orders.
class BattleGui : public BattleGuiSetup {
public:
    BattleGui(const BattleGuiSetup& parts, int localPlayer);

    LogicalWorld& world;
    Player& player;  // the local player
    Player& opponent;
    GuiCoordinator panels;

    PortalUnitsContainer& portalUnits(const std::string& factory) { return m_portalUnits.at(factory); }

    // The visible part of the battlefield, in pixels.
    static IntPoint viewSize();

    bool isMine(const Entity& entity) const;
    void order(const IOperation& operation) { engine._getDispatcher()._acceptOperation(operation); }
    // Returns a new id for an order. Notifications about the order contain it. Ids of both players differ.
    std::string newTransactionId();

    // --- The battlefield
    Signal<const IUserData&> _gstageSomethingSelected;  // exactly one object was selected
    Signal<> _gstageNothingSelected;
    // Shows the outline of an ordered tower until the order is carried out.
    Signal<const std::string& /*transaction*/, const std::string& /*picture*/, IntPoint> _gStageDrawContour;
    // Shows the range of this tower instead of the previous one.
    Signal<Entity&> _towerShowRangeAsked;
    Signal<> _towerHideRangeAsked;

    // --- The build cursor
    // Lets the player choose a cell for this tower.
    Signal<const BaseEntityFactory&> _cursorActivationRequired;
    Signal<> _cursorDeativationRequired;
    Signal<GridPoint> _buildPlaceChosen;  // the tower may not be allowed there

    // --- The camera
    Signal<IntPoint> _minimapPositionChanged;      // the battlefield's new position, 0 or negative
    Signal<IntPoint> _minimapMoveCameraRequested;  // centres the camera on a position of the battlefield
    Signal<bool> _checkpointsStartedDrag;          // true while a waypoint is dragged, which locks the camera

    // --- The battle itself
    Signal<const std::string& /*name*/> _reportUserRequested;  // reports a player's offensive avatar
    CountedFlag paused;                                        // multiplayer battles ignore it
    CountedFlag pointerBlocked;                                // panels ignore the pointer
    Signal<bool /*won*/> _battleDecided;
    Signal<> _gaveUp;

private:
    std::map<std::string, PortalUnitsContainer> m_portalUnits;  // by the name of the units' factory
    int m_lastTransaction = 0;
};

}  // namespace qor
