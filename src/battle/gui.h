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

// What the program shares with its battles.
struct ProgramServices {
    Timers& timers;  // looked at once a frame, also while the battle stands still
    ISoundEngine& sounds;
    OptionsModel& options;
    OptionsPersistenceModel& optionsKeeper;
    IAvatarCacheModel& avatars;
    IAlerts& alerts;
};

// What a battle's screen is made for.
struct BattleGuiSetup : ProgramServices {
    BattleEngine& engine;
    GuiNotifier& notifier;  // what happens in the battle, told within its tick
    BattleView& view;
    GlobalStage& stage;
    IRoomProxy& room;                      // where the players meet: see PlayerMessage
    const HumanPlayerSettings level = {};  // what it offers
    const bool isMultiplayer = false;
    const bool isRecorded = false;  // one can only watch it
};

// What all panels of a battle's screen are given. They look at the battle, change nothing in it and give
// orders; they learn of each other only through what stands here.
class BattleGui : public BattleGuiSetup {
public:
    BattleGui(const BattleGuiSetup& parts, int localPlayer);

    LogicalWorld& world;
    Player& player;  // whose screen this is
    Player& opponent;
    GuiCoordinator panels;

    PortalUnitsContainer& portalUnits(const std::string& factory) { return m_portalUnits.at(factory); }

    // What is seen of the battlefield at once, in pixels.
    static IntPoint viewSize();

    bool isMine(const Entity& entity) const;
    void order(const IOperation& operation) { engine._getDispatcher()._acceptOperation(operation); }
    // Under which the battle reports what became of an order. No two players ever get the same.
    std::string newTransactionId();

    // --- The battlefield
    Signal<const IUserData&> _gstageSomethingSelected;  // exactly one thing
    Signal<> _gstageNothingSelected;
    // An ordered tower stands there as a shade until its order begins.
    Signal<const std::string& /*transaction*/, const std::string& /*picture*/, IntPoint> _gStageDrawContour;
    Signal<Entity&> _towerShowRangeAsked;  // until another, or:
    Signal<> _towerHideRangeAsked;

    // --- Panels
    // A place is sought for such a tower, until it is no more. Any can be chosen.
    Signal<const BaseEntityFactory&> _cursorActivationRequired;
    Signal<> _cursorDeativationRequired;
    Signal<GridPoint> _buildPlaceChosen;

    // --- The view
    Signal<IntPoint> _minimapPositionChanged;  // where the battlefield's corner lies now
    Signal<IntPoint> _minimapMoveCameraRequested;
    Signal<bool> _checkpointsStartedDrag;  // the view stands still while a point is dragged

    // --- The battle itself
    Signal<const std::string& /*name*/> _reportUserRequested;  // for his picture
    CountedFlag paused;          // it stands still; between people it never does
    CountedFlag pointerBlocked;  // the panels take no pointer
    Signal<bool /*won*/> _battleDecided;
    Signal<> _gaveUp;

private:
    std::map<std::string, PortalUnitsContainer> m_portalUnits;  // by factory
    int m_lastTransaction = 0;
};

}  // namespace qor
