#pragma once

#include <initializer_list>
#include <memory>
#include <string_view>

#include "base/point.h"

namespace qor {

class Entity;
class IAction;
class IGuiAction;

// The picture of one unit or tower, and the signs on it.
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

// Whoever shows the battle and plays its sounds. The simulation tells it everything (LogicalWorld::_show) and
// asks it nothing.
class IBattleView {
public:
    virtual ~IBattleView() = default;

    virtual void _drawAction(const std::shared_ptr<IAction>& shot) = 0;
    virtual void _tickMe() = 0;  // a tick of the world has run

    virtual void _addSound(std::string_view id, Point at) = 0;
    // At its first tick and in each period after, one of the sounds.
    virtual void _addRepeatingSounds(std::initializer_list<std::string_view> ids, int firstTick, int period,
                                     Point at) = 0;
    virtual void _addAnimation(std::string_view id, IntPoint at) = 0;

    // Towers being built, and sold.
    virtual void _buildBegun(Entity& tower, const std::shared_ptr<IGuiAction>& build) = 0;
    virtual void _buildProgress(Entity& tower, int percent) = 0;
    virtual void _buildFinished(Entity& tower) = 0;
    virtual void _buildCancelled(Entity& tower) = 0;
    virtual void _saleBegun(Entity& tower) = 0;
    virtual void _saleEnded(Entity& tower) = 0;

    // A held beam goes on for another period, or ends with this one.
    virtual void _setRepeat(const IAction& beam, bool goesOn) = 0;

    virtual IGEntity* _getGEntity(const Entity& entity) const = 0;  // null when it isn't seen
    virtual void _addGEntity(Entity& shown) = 0;
    virtual void _removeGEntity(Entity& gone) = 0;
    virtual void _entityDestroyed(Entity& gone) = 0;  // its picture goes in an explosion
    virtual void _turretSweeps(Entity& idle) = 0;
};

// For battles without a screen.
class NoBattleView : public IBattleView {
public:
    void _drawAction(const std::shared_ptr<IAction>&) override {}
    void _tickMe() override {}
    void _addSound(std::string_view, Point) override {}
    void _addRepeatingSounds(std::initializer_list<std::string_view>, int, int, Point) override {}
    void _addAnimation(std::string_view, IntPoint) override {}
    void _buildBegun(Entity&, const std::shared_ptr<IGuiAction>&) override {}
    void _buildProgress(Entity&, int) override {}
    void _buildFinished(Entity&) override {}
    void _buildCancelled(Entity&) override {}
    void _saleBegun(Entity&) override {}
    void _saleEnded(Entity&) override {}
    void _setRepeat(const IAction&, bool) override {}
    IGEntity* _getGEntity(const Entity&) const override { return nullptr; }
    void _addGEntity(Entity&) override {}
    void _removeGEntity(Entity&) override {}
    void _entityDestroyed(Entity&) override {}
    void _turretSweeps(Entity&) override {}
};

}  // namespace qor
