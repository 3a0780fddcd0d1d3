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

// What a mission reports to the tutorial: an event of an entity, or a message.
struct AnonymousAnnouncement {
    enum Kind { EVENT_ANOUNCER = 1, MESSAGE_ANOUNCER = 2 };
    Kind kind;
    Owner* owner;
    int eventType = 0;    // for an event: an `EntityActionKeepers::Moment`
    std::string subject;  // for an event: name of the entity's factory; for a message: its text
};

// Notifies the player's screen of events in the battle. The simulation never depends on it. A battle without
// a screen uses this base class.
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
    // If `reader` is empty, all players see the text.
    virtual void _writeToConsole(const std::string& /*text*/, const std::string& /*reader*/ = {}) {}
    virtual void _mapDefChanged(const GridTileDefinition&) {}
    virtual void _unlockControlPanelItem(const std::string& /*factoryName*/, Owner&) {}
    virtual void _playerLost(Player&) {}  // can be called several times for the same player
    virtual void _dispatchAnonymeSignalWithMessage(const AnonymousAnnouncement&) {}
    virtual void _notifyPlayer(const std::string& /*ownerName*/, const UserNotificationSettings&) {}
};

}  // namespace qor
