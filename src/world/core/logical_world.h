#pragma once

#include <memory>
#include <string>
#include <vector>

#include "base/point.h"
#include "base/signal.h"
#include "world/core/action.h"

namespace qor {

class EntityKeeper;
class GlobalCounter;
class IBattleView;
class IGuiNotifier;
class MapLogic;
class Owner;
class Player;
class Random;
class ReferencesDictionary;

// Sends orders and brings those that all peers have agreed on; called after each tick.
class IDispatcher {
public:
    virtual ~IDispatcher() = default;
    virtual void _tick(int tick) = 0;
};

// A mission's first action: it is shown the sides before the battle begins.
class IActionInitializer : public IAction {
public:
    using IAction::IAction;
    virtual void _offerOwners(const std::vector<Owner*>& owners) = 0;
};

// The battle itself. It runs tick by tick, never beyond the stop tick that the peers have agreed on, and
// comes to the same result on every peer, with or without a picture.
class LogicalWorld {
public:
    LogicalWorld(std::vector<Owner*> owners, MapLogic& map, IBattleView& view, IGuiNotifier& notifier,
                 std::vector<std::shared_ptr<IActionInitializer>> initializers = {});
    ~LogicalWorld();

    // One frame: runs the next tick, or waits for the network.
    void _tickWorld();

    void _addAction(std::shared_ptr<IAction> action);
    // Agreed orders of the next tick: they run before all else, the last handed over first.
    void _addDispatcherAction(std::shared_ptr<IAction> action);

    int _getCurrentTick() const;
    int _getStopTick() const;
    void _setStopTick(int tick);  // only ever raises it
    void _setDispatcher(IDispatcher* dispatcher);

    // A weapon aims and fires at the ticks for which it has put itself down, 1 to 200 ticks ahead.
    void _registerAim(FireMBasic& weapon, int tick);
    void _unregisterAim(FireMBasic& weapon, int tick);
    void _registerFire(FireMBasic& weapon, int tick);
    void _unregisterFire(FireMBasic& weapon, int tick);

    // Entities enter and leave the battle here only.
    void _placeUnit(Entity& unit);
    void _placeTower(Entity& tower, bool fillPath = true);
    void _runTower(Entity& tower);
    void _removeEntity(Entity& entity, bool freeTile = true, bool fromLimiter = true);
    void _removeBuildingEntity(Entity& tower);
    void _entityFinished(Entity& unit);
    // Would a tower there cut the way of this player's opponent? Asked between ticks; leaves no trace.
    bool _checkBlocking(IntPoint pixel, const Player& builder);

    const std::vector<Owner*>& _getOwners() const;
    const std::vector<Owner*>& _returnOponents(const Owner& owner) const;
    EntityKeeper& _getEntityKeeper();
    GlobalCounter& _getGlobalCounter();
    MapLogic& _getMapLogic();
    ReferencesDictionary& _getReferencesDictionary();
    Random& _getRandom();  // drawn from by world actions only
    IBattleView& _getView();
    IGuiNotifier& _getGuiNotifier();

    // Of everything that decides how the battle goes on. Equal on all peers after every tick.
    uint64_t hash() const;

    // An error ended the ticking for good; raised once, with its text.
    Signal<const std::string&> _aborted;

private:
    struct Parts;
    std::unique_ptr<Parts> m;
};

}  // namespace qor
