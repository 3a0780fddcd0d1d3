#pragma once

#include <initializer_list>
#include <memory>
#include <string_view>

#include "base/point.h"

namespace qor {

class Entity;
class IAction;
class IGuiAction;

// The picture of a unit or tower.
class IGEntity {
public:
    virtual ~IGEntity() = default;

    virtual void _setHealthBar(int percent) = 0;
    virtual void _setGraphicsFreeze(bool frozen) = 0;
    virtual void _setGraphicsSwithMode(int mode /*1 or 2*/) = 0;
    virtual void _setGraphicsShowPromotion(int level) = 0;
    virtual void _setGraphicsShowCriticalShot() = 0;
    virtual void _setGraphicsHealing() = 0;
    virtual void _setGraphicsShowUpgreat() = 0;
};

// Shows the battle and plays its sounds. The simulation notifies it through `LogicalWorld::_show`, and never
// depends on it. A battle without a screen uses this base class.
class IBattleView {
public:
    virtual ~IBattleView() = default;

    virtual void _drawAction(const std::shared_ptr<IAction>& /*shot*/) {}
    virtual void _tickMe() {}  // called after each tick

    virtual void _addSound(std::string_view /*id*/, Point /*at*/) {}
    // Plays one of the sounds at random, first at `firstTick` and then every `period` ticks.
    virtual void _addRepeatingSounds(std::initializer_list<std::string_view> /*ids*/, int /*firstTick*/,
                                     int /*period*/, Point /*at*/) {}
    virtual void _addAnimation(std::string_view /*id*/, IntPoint /*at*/) {}

    virtual void _buildBegun(Entity& /*tower*/, const std::shared_ptr<IGuiAction>& /*build*/) {}
    virtual void _buildProgress(Entity& /*tower*/, int /*percent*/) {}
    virtual void _buildFinished(Entity& /*tower*/) {}
    virtual void _buildCancelled(Entity& /*tower*/) {}
    virtual void _saleBegun(Entity& /*tower*/) {}
    virtual void _saleEnded(Entity& /*tower*/) {}

    // Called after each hit of a continuous beam. `goesOn` is false after the last hit.
    virtual void _setRepeat(const IAction& /*beam*/, bool /*goesOn*/) {}

    virtual IGEntity* _getGEntity(const Entity&) const { return nullptr; }  // null if the entity isn't shown
    virtual void _addGEntity(Entity& /*shown*/) {}
    virtual void _removeGEntity(Entity& /*gone*/) {}
    virtual void _entityDestroyed(Entity& /*gone*/) {}  // like _removeGEntity(), but with an explosion
    virtual void _turretSweeps(Entity& /*idle*/) {}
};

}  // namespace qor
