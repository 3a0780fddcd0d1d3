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
    FORBIDDEN,  // to this side, or to this type
    TAKEN,
    BLOCKING,  // the opponent's units would have no way left
};

// Sends orders and brings those that all peers have agreed on; called after each tick.
class IDispatcher {
public:
    virtual ~IDispatcher() = default;
    virtual void _tick(int tick) = 0;
    virtual void _frameWaited() {}  // in place of a tick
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
                 const std::vector<std::shared_ptr<IActionInitializer>>& initializers = {});
    ~LogicalWorld();

    // One frame: runs the next tick, or waits for the network.
    void _tickWorld();

    // For this tick or a later one. Between ticks an action runs one tick after its own.
    void _addAction(std::shared_ptr<IAction> action);
    // Agreed orders of the next tick: they run before all else, the last handed over first.
    void _addDispatcherAction(std::shared_ptr<IAction> action);

    int _getCurrentTick() const { return m_currentTick; }
    int _getStopTick() const { return m_stopTick; }
    void _setStopTick(int tick);                          // only ever raises it
    int _framesWaited() const { return m_framesWaited; }  // for the other players, since the last tick
    bool _isWaiting() const { return m_framesWaited >= FRAMES_BEFORE_NOTICE; }
    void _setDispatcher(IDispatcher* dispatcher) { m_dispatcher = dispatcher; }

    // A weapon aims and fires at the ticks for which it has put itself down, 1 to 200 ticks ahead.
    void _registerAim(FireMBasic& weapon, int tick) { stackOf(tick).aims.push_back(&weapon); }
    void _registerFire(FireMBasic& weapon, int tick) { stackOf(tick).fires.push_back(&weapon); }
    void _unregisterAim(FireMBasic& weapon, int tick);
    void _unregisterFire(FireMBasic& weapon, int tick);

    // Entities enter and leave the battle here only.
    void _placeUnit(Entity& unit);
    void _placeTower(Entity& tower, bool fillPath = true);
    void _runTower(Entity& tower);
    void _removeEntity(Entity& entity, bool freeTile = true, bool fromLimiter = true);
    void _removeBuildingEntity(Entity& tower);
    void _entityFinished(Entity& unit);
    void _runActionKeepers(Entity& entity, const ActionKeepers& keepers);
    // May the type's player build it there? Screens can ask between ticks: it leaves no trace.
    BuildPlace _checkBuildPlace(const BaseEntityFactory& tower, GridPoint cell);

    const std::vector<Owner*>& _getOwners() const { return m_owners; }
    const std::vector<Owner*>& _returnOponents(const Owner& owner) const;
    EntityKeeper& _getEntityKeeper() { return m_keeper; }
    MapLogic& _getMapLogic() { return m_map; }
    ReferencesDictionary& _getReferencesDictionary() { return m_references; }
    Random& _getRandom() { return m_random; }  // drawn from by world actions only
    IGuiNotifier& _getGuiNotifier() { return m_notifier; }

    // Tells the battle's picture. What that throws never reaches the battle: it is logged, and that one
    // effect is left out.
    template <class... P>
    void _show(void (IBattleView::*what)(P...), std::type_identity_t<P>... with) {
        guarded([&] { (m_view.*what)(with...); });
    }
    template <class... P>
    void _show(void (IGEntity::*sign)(P...), const Entity& on, std::type_identity_t<P>... with) {
        guarded([&] {
            if (IGEntity* picture = m_view._getGEntity(on)) (picture->*sign)(with...);
        });
    }

    // Everything that decides how the battle goes on, value by value: equal on all peers after every tick.
    class IStateReader {
    public:
        virtual ~IStateReader() = default;
        virtual void subject(const Owner& side, const Entity* entity) = 0;  // of the values that follow
        virtual void value(const char* name, uint64_t bits) = 0;
    };
    void readState(IStateReader& reader) const;
    uint64_t hash() const;
    std::string digest() const;  // a hash of each side and entity: where two worlds differ

    // The battle can't go on: it ticks no more.
    void _abort(const std::string& reason);
    bool _isAborted() const { return m_aborted; }
    Signal<const std::string&> _aborted;  // once, with the reason

private:
    // All that happens in one tick.
    struct ActionStack {
        std::vector<std::shared_ptr<IAction>> actions;
        std::vector<FireMBasic*> aims;
        std::vector<FireMBasic*> fires;
    };
    static constexpr int WINDOW = 256;  // stacks for this tick and at least 200 after it; a power of 2

    ActionStack& stackOf(int tick) { return m_stacks[tick & (WINDOW - 1)]; }
    int firstTickOfWindow() const { return m_running ? m_currentTick : m_nextTick; }
    int windowLength() const;
    void placePending();
    void makeTick();
    void runGroups(ActionStack& stack);
    void runActions(ActionStack& stack);
    void moveBodies();
    void initModules(Entity& entity);
    void changeGround(GridPoint cell, bool filled);

    std::vector<Owner*> m_owners;
    std::vector<std::vector<Owner*>> m_opponents;  // of each owner
    MapLogic& m_map;
    IBattleView& m_view;
    IGuiNotifier& m_notifier;
    ReferencesDictionary m_references;
    EntityKeeper m_keeper;
    Random m_random;
    IDispatcher* m_dispatcher = nullptr;

    int m_currentTick = 0;  // the last one that ran, or runs
    int m_nextTick = 0;
    int m_stopTick = 2;
    bool m_running = false;
    bool m_aborted = false;
    static constexpr int FRAMES_BEFORE_NOTICE = 50;
    int m_framesWaited = 0;

    std::vector<ActionStack> m_stacks;
    std::vector<std::shared_ptr<IAction>> m_pending;     // beyond the window
    std::vector<std::shared_ptr<IAction>> m_dispatched;  // agreed orders of the next tick
    std::vector<Entity*> m_bodies;  // units move on with these, a last time when they are gone
    std::vector<Entity*> m_leaving;
};

}  // namespace qor
