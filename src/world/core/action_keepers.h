#pragma once

#include <memory>
#include <vector>

namespace qor {

class Entity;
class IAction;
class Owner;

// Creates a mission's action each time a certain event happens to an entity.
class IActionKeeper {
public:
    virtual ~IActionKeeper() = default;
    // Returns null and logs the reason if the action can't be created.
    virtual std::shared_ptr<IAction> _generateAction(Owner& owner, Entity* entity, int tick) const = 0;
};
using ActionKeepers = std::vector<std::shared_ptr<const IActionKeeper>>;

// The mission actions that run at certain moments of an entity's life.
class EntityActionKeepers {
public:
    enum Moment { BUILD_START_ACTIONS, BUILD_FINISH_ACTIONS, DESTROY_ACTIONS, FINISH_ACTIONS };

    ActionKeepers& at(Moment moment) { return m_lists[moment]; }
    const ActionKeepers& _getBuildStartedActionKeepers() const { return m_lists[BUILD_START_ACTIONS]; }
    const ActionKeepers& _getBuildFinishedActionKeepers() const { return m_lists[BUILD_FINISH_ACTIONS]; }
    const ActionKeepers& _getDestroyActionKeepers() const { return m_lists[DESTROY_ACTIONS]; }
    const ActionKeepers& _getFinishActionKeeper() const { return m_lists[FINISH_ACTIONS]; }

private:
    ActionKeepers m_lists[4];
};

}  // namespace qor
