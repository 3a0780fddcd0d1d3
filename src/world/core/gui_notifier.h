#pragma once

#include <memory>
#include <string>

#include "base/point.h"

namespace qor {

class Entity;
class GridTileDefinition;
class IGuiAction;
class Owner;
class Player;
struct UserNotificationSettings;

// An announcement by a mission: an event of an entity, or a named message.
struct AnonymousAnnouncement {
    enum Kind { EVENT_ANOUNCER = 1, MESSAGE_ANOUNCER = 2 };
    Kind kind;
    Owner* owner;
    int eventType = 0;    // for events: an `EntityActionKeepers::Moment`
    std::string subject;  // for events: the factory's name; else the message
};

// Notifies the player's screen of events in the battle, in the order in which they happen. The simulation
// never depends on it. A battle without a screen uses this class as it is.
class IGuiNotifier {
public:
    virtual ~IGuiNotifier() = default;

    virtual void _continualRangeChanged(Entity&) {}
    virtual void _towerHit(Entity&) {}
    virtual void _actionFirstRound(const std::shared_ptr<IGuiAction>&) {}
    virtual void _actionFinished(const std::shared_ptr<IGuiAction>&) {}
    virtual void _actionPaused(const std::shared_ptr<IGuiAction>&) {}
    virtual void _actionResumed(const std::shared_ptr<IGuiAction>&) {}
    virtual void _actionCancelled(const std::shared_ptr<IGuiAction>&) {}
    // Shows the text to the player called `reader`, or to all players if `reader` is empty.
    virtual void _writeToConsole(const std::string& /*text*/, const std::string& /*reader*/ = {}) {}
    virtual void _mapDefChanged(const GridTileDefinition&) {}
    virtual void _unlockControlPanelItem(const std::string& /*factoryName*/, Owner&) {}
    virtual void _playerLost(Player&) {}  // called again at each later loss of lives
    virtual void _dispatchAnonymeSignalWithMessage(const AnonymousAnnouncement&) {}
    virtual void _notifyPlayer(const std::string& /*ownerName*/, const UserNotificationSettings&) {}
};

}  // namespace qor
