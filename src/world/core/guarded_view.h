/*
 * Wraps another battle view and forwards the calls to it one by one, each inside `guarded`, so
 * that a failing picture or sound can't interrupt the simulation. The wrapper keeps no state
 * besides the reference to the real view. It therefore doesn't remember failures: after a failed
 * call, later calls about the same entity are still forwarded. The overridden methods return
 * nothing, so the caller can't tell that an effect was left out.
 */
#pragma once

#include "base/signal.h"
#include "world/core/battle_view.h"

namespace qor {

// What the battle's picture and sounds throw never reaches the battle: it is logged, and that one effect is
// left out.
class GuardedView : public IBattleView {
public:
    // The view is not owned and must outlive this object.
    explicit GuardedView(IBattleView& view) : m_view(view) {}

    // The lambdas here capture the parameters by reference, so they are valid only until the
    // method returns and must not be stored for later.
    void _drawAction(const std::shared_ptr<IAction>& scheduled) override {
        guarded([&] { m_view._drawAction(scheduled); });
    }
    void _tickMe() override {
        guarded([&] { m_view._tickMe(); });
    }
    void _addSound(std::string_view id, Point at) override {
        guarded([&] { m_view._addSound(id, at); });
    }
    // The list and the strings in it belong to the caller and may be temporaries. A view that
    // needs the ids after this call must copy them.
    void _addRepeatingSounds(std::initializer_list<std::string_view> ids, int firstTick, int period,
                             Point at) override {
        guarded([&] { m_view._addRepeatingSounds(ids, firstTick, period, at); });
    }
    void _addAnimation(std::string_view id, IntPoint at) override {
        guarded([&] { m_view._addAnimation(id, at); });
    }
    void _buildProgress(Entity& tower, int percent) override {
        guarded([&] { m_view._buildProgress(tower, percent); });
    }
    void _buildFinished(Entity& tower) override {
        guarded([&] { m_view._buildFinished(tower); });
    }
    void _buildCancelled(Entity& tower) override {
        guarded([&] { m_view._buildCancelled(tower); });
    }
    void _saleEnded(Entity& tower) override {
        guarded([&] { m_view._saleEnded(tower); });
    }
    void _setRepeat(const IAction& beam, bool goesOn) override {
        guarded([&] { m_view._setRepeat(beam, goesOn); });
    }
    void _addGEntity(Entity& shown) override {
        guarded([&] { m_view._addGEntity(shown); });
    }
    // A method added to this class needs the same wrapping, or its exceptions would reach the
    // caller.
    void _removeGEntity(Entity& gone) override {
        guarded([&] { m_view._removeGEntity(gone); });
    }
    void _entityDestroyed(Entity& gone) override {
        guarded([&] { m_view._entityDestroyed(gone); });
    }
    void _setHealthBar(Entity& hurt, int percent) override {
        guarded([&] { m_view._setHealthBar(hurt, percent); });
    }
    void _setGraphicsShowCriticalShot(Entity& shooter) override {
        guarded([&] { m_view._setGraphicsShowCriticalShot(shooter); });
    }
    void _setGraphicsFreeze(Entity& unit, bool frozen) override {
        guarded([&] { m_view._setGraphicsFreeze(unit, frozen); });
    }
    void _setGraphicsHealing(Entity& healed) override {
        guarded([&] { m_view._setGraphicsHealing(healed); });
    }
    void _setGraphicsShowPromotion(Entity& tower, int level) override {
        guarded([&] { m_view._setGraphicsShowPromotion(tower, level); });
    }
    void _setGraphicsShowUpgreat(Entity& tower) override {
        guarded([&] { m_view._setGraphicsShowUpgreat(tower); });
    }
    void _setGraphicsSwithMode(Entity& tower, int mode) override {
        guarded([&] { m_view._setGraphicsSwithMode(tower, mode); });
    }
    void _turretSweeps(Entity& idle) override {
        guarded([&] { m_view._turretSweeps(idle); });
    }

private:
    IBattleView& m_view;
};

}  // namespace qor
