#pragma once

#include <memory>
#include <string>
#include <vector>

#include "base/maths.h"
#include "base/point.h"
#include "base/signal.h"
#include "world/core/action.h"
#include "world/core/action_keepers.h"
#include "world/core/battle_view.h"
#include "world/core/entity_keeper.h"
#include "world/core/references.h"

namespace qor {

class BaseEntityFactory;
class IGuiNotifier;
class MapLogic;
class Player;

enum class BuildPlace {
    FREE,
    FORBIDDEN,  // the side can't build this type of tower here
    TAKEN,
    BLOCKING,  // a tower here would leave the opponent's units no path
};

// Exchanges the players' orders with the other peers and passes them to the world. The world calls `_tick`
// after each tick.
class IDispatcher {
public:
    virtual ~IDispatcher() = default;
    virtual void _tick(int tick) = 0;
    virtual void _frameWaited() {}  // called in each frame in which the world waits for another peer
};

// Runs a mission's script. Before the battle, `_offerOwners` lets it find the side for which it acts.
class IActionInitializer : public IAction {
public:
    using IAction::IAction;
    virtual void _offerOwners(const std::vector<Owner*>& owners) = 0;
};

// The deterministic simulation of a battle. It never runs beyond the stop tick that the peers have confirmed.
class LogicalWorld {
public:
    LogicalWorld(std::vector<Owner*> owners, MapLogic& map, IBattleView& view, IGuiNotifier& notifier,
                 const std::vector<std::shared_ptr<IActionInitializer>>& initializers = {});
    ~LogicalWorld();

    // Call this once per frame. It runs the next tick, unless the world must wait for another peer.
    void _tickWorld();

    // The action's tick can be the current one or later. Don't call this between two ticks: the action could
    // then run one tick too late.
    void _addAction(std::shared_ptr<IAction> action);
    // For players' orders: schedules an action before all other actions of the next tick. The action that was
    // added last runs first.
    void _addDispatcherAction(std::shared_ptr<IAction> action);

    int _getCurrentTick() const { return m_currentTick; }
    int _getStopTick() const { return m_stopTick; }
    void _setStopTick(int tick);  // ignored if lower than the current stop tick
    // Frames spent waiting for other peers since the last tick.
    int _framesWaited() const { return m_framesWaited; }
    bool _isWaiting() const { return m_framesWaited >= FRAMES_BEFORE_NOTICE; }
    void _setDispatcher(IDispatcher* dispatcher) { m_dispatcher = dispatcher; }

    // `tick` must be 1 to 200 ticks ahead.
    void _registerAim(FireMBasic& weapon, int tick) { stackOf(tick).aims.push_back(&weapon); }
    void _registerFire(FireMBasic& weapon, int tick) { stackOf(tick).fires.push_back(&weapon); }
    void _unregisterAim(FireMBasic& weapon, int tick);
    void _unregisterFire(FireMBasic& weapon, int tick);

    // Entities enter and leave the battle only through these functions.
    void _placeUnit(Entity& unit);
    void _placeTower(Entity& tower, bool fillPath = true);
    void _runTower(Entity& tower);
    void _removeEntity(Entity& entity, bool freeTile = true, bool fromLimiter = true);
    void _removeBuildingEntity(Entity& tower);
    void _entityFinished(Entity& unit);
    void _runActionKeepers(Entity& entity, const ActionKeepers& keepers);
    // Whether a tower of this type can be built on the cell now. Changes nothing, so screens can call this.
    BuildPlace _checkBuildPlace(const BaseEntityFactory& tower, GridPoint cell);

    const std::vector<Owner*>& _getOwners() const { return m_owners; }
    const std::vector<Owner*>& _returnOponents(const Owner& owner) const;
    EntityKeeper& _getEntityKeeper() { return m_keeper; }
    MapLogic& _getMapLogic() { return m_map; }
    ReferencesDictionary& _getReferencesDictionary() { return m_references; }
    Random& _getRandom() { return m_random; }  // for the simulation only
    IGuiNotifier& _getGuiNotifier() { return m_notifier; }

    // Notifies the view, and only logs its exceptions.
    template <class... P>
    void _show(void (IBattleView::*what)(P...), std::type_identity_t<P>... with) {
        callSafely([&] { (m_view.*what)(with...); });
    }
    template <class... P>
    void _show(void (IGEntity::*sign)(P...), const Entity& on, std::type_identity_t<P>... with) {
        callSafely([&] {
            if (IGEntity* picture = m_view._getGEntity(on)) (picture->*sign)(with...);
        });
    }

    // Receives the state of the battle, which is the same on all peers after every tick.
    class IStateReader {
    public:
        virtual ~IStateReader() = default;
        // Called before the values of each side or entity. `entity` is null for a side.
        virtual void subject(const Owner& side, const Entity* entity) = 0;
        virtual void value(const char* name, uint64_t bits) = 0;
    };
    void readState(IStateReader& reader) const;
    uint64_t hash() const;
    std::string digest() const;  // a hash of each side and entity, to find where two worlds differ

    // Stops the battle for good.
    void _abort(const std::string& reason);
    bool _isAborted() const { return m_aborted; }
    Signal<const std::string&> _aborted;  // emitted once, with the reason

private:
    // Everything that is scheduled for one tick.
    struct ActionStack {
        std::vector<std::shared_ptr<IAction>> actions;
        std::vector<FireMBasic*> aims;
        std::vector<FireMBasic*> fires;
    };
    static constexpr int RING_SIZE = 256;  // ticks; must be above 200, and a power of 2

    ActionStack& stackOf(int tick) { return m_stacks[tick & (RING_SIZE - 1)]; }
    int firstTickOfWindow() const { return m_running ? m_currentTick : m_nextTick; }
    int windowLength() const;  // number of ticks for which `m_stacks` can hold actions
    void schedulePending();
    void runTick();
    void runModules(ActionStack& stack);
    void runActions(ActionStack& stack);
    void moveBodies();
    void initModules(Entity& entity);
    void setFilled(GridPoint cell, bool filled);

    std::vector<Owner*> m_owners;
    std::vector<std::vector<Owner*>> m_opponents;  // by the side's id
    MapLogic& m_map;
    IBattleView& m_view;
    IGuiNotifier& m_notifier;
    ReferencesDictionary m_references;
    EntityKeeper m_keeper;
    Random m_random;
    IDispatcher* m_dispatcher = nullptr;

    int m_currentTick = 0;  // the running tick, or the last one that ran
    int m_nextTick = 0;
    int m_stopTick = 2;
    bool m_running = false;
    bool m_aborted = false;
    static constexpr int FRAMES_BEFORE_NOTICE = 50;
    int m_framesWaited = 0;

    std::vector<ActionStack> m_stacks;
    std::vector<std::shared_ptr<IAction>> m_pending;           // for ticks that `m_stacks` can't hold yet
    std::vector<std::shared_ptr<IAction>> m_confirmedActions;  // players' orders for the next tick
    std::vector<Entity*> m_bodies;  // units on the map; removed units stay until the end of the tick
    std::vector<Entity*> m_removedUnits;
};

}  // namespace qor
