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

// Something that missions announce to whoever listens: an event of an entity, or a named message.
struct AnonymousAnnouncement {
    enum Kind { EVENT_ANOUNCER = 1, MESSAGE_ANOUNCER = 2 };
    Kind kind;
    Owner* owner;
    int eventType = 0;    // of an event: the moment in the entity's life
    std::string subject;  // of an event: the factory's name; else the message
};

// The battle's reports to the player's screen, in the order in which they happen. Nothing comes back, so that
// a battle without a screen uses this class as it is.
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
    // For the player of that name only; for everyone without a name.
    virtual void _writeToConsole(const std::string& /*text*/, const std::string& /*reader*/ = {}) {}
    virtual void _mapDefChanged(const GridTileDefinition&) {}
    virtual void _unlockControlPanelItem(const std::string& /*factoryName*/, Owner&) {}
    virtual void _playerLost(Player&) {}  // again at every later loss
    virtual void _dispatchAnonymeSignalWithMessage(const AnonymousAnnouncement&) {}
    virtual void _notifyPlayer(const std::string& /*ownerName*/, const UserNotificationSettings&) {}
};

}  // namespace qor
