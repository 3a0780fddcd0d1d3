#pragma once

#include <initializer_list>
#include <memory>
#include <string_view>

#include "base/point.h"

namespace qor {

class Entity;
class IAction;

// Whoever shows the battle and plays its sounds. The simulation tells it everything and asks it nothing, so a
// battle without a screen uses this class as it is: it does nothing.
class IBattleView {
public:
    virtual ~IBattleView() = default;

    virtual void _drawAction(const std::shared_ptr<IAction>& /*scheduled*/) {}
    virtual void _tickMe() {}  // a tick of the world has run

    virtual void _addSound(std::string_view /*id*/, Point /*at*/) {}
    // At its first tick and in each period after, one of the sounds.
    virtual void _addRepeatingSounds(std::initializer_list<std::string_view> /*ids*/, int /*firstTick*/,
                                     int /*period*/, Point /*at*/) {}
    virtual void _addAnimation(std::string_view /*id*/, IntPoint /*at*/) {}

    // Towers being built, and sold.
    virtual void _buildProgress(Entity& /*tower*/, int /*percent*/) {}
    virtual void _buildFinished(Entity& /*tower*/) {}
    virtual void _buildCancelled(Entity& /*tower*/) {}
    virtual void _saleEnded(Entity& /*tower*/) {}

    // A held beam goes on for another period, or ends with this one.
    virtual void _setRepeat(const IAction& /*beam*/, bool /*goesOn*/) {}

    // The picture of one unit or tower.
    virtual void _addGEntity(Entity& /*shown*/) {}
    virtual void _removeGEntity(Entity& /*gone*/) {}
    virtual void _entityDestroyed(Entity& /*gone*/) {}  // its picture goes in an explosion
    virtual void _setHealthBar(Entity& /*hurt*/, int /*percent*/) {}
    virtual void _setGraphicsShowCriticalShot(Entity& /*shooter*/) {}
    virtual void _setGraphicsFreeze(Entity& /*unit*/, bool /*frozen*/) {}
    virtual void _setGraphicsHealing(Entity& /*healed*/) {}
    virtual void _setGraphicsShowPromotion(Entity& /*tower*/, int /*level*/) {}
    virtual void _setGraphicsShowUpgreat(Entity& /*tower*/) {}
    virtual void _setGraphicsSwithMode(Entity& /*tower*/, int /*mode: 1 or 2*/) {}
    virtual void _turretSweeps(Entity& /*idle*/) {}
};

}  // namespace qor
