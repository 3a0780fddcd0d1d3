#pragma once

#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

#include "sound/sound_engine.h"
#include "stage/base_on_map.h"
#include "stage/fire_effects.h"
#include "stage/gentity.h"
#include "world/core/battle_view.h"

namespace qor {

class LogicalWorld;

// Draws a battle and plays its sounds. It never changes the simulation. Errors are logged and don't end the
// battle.
class BattleView : public IBattleView, public Listener {
public:
    // The view draws nothing before `_begin`.
    explicit BattleView(ISoundEngine& sounds) : m_sounds(sounds) {}
    ~BattleView() override;

    // Call this once, before the first tick.
    void _begin(LogicalWorld& world, RenderManager& pictures, std::string_view quality = Quality::ULTRA);

    // Called once per displayed frame, even while the battle waits for the other player.
    void _frame();

    Gstage& _getStage() { return *m_stage; }
    IntPoint _getGunPostion(const Entity& shooter) const;  // where the shooter's shots start

    void _drawAction(const std::shared_ptr<IAction>& shot) override;
    void _tickMe() override;
    void _addSound(std::string_view id, Point at) override;
    void _addRepeatingSounds(std::initializer_list<std::string_view> ids, int firstTick, int period,
                             Point at) override;
    void _addAnimation(std::string_view id, IntPoint at) override;

    void _buildBegun(Entity& tower, const std::shared_ptr<IGuiAction>& build) override;
    void _buildProgress(Entity& tower, int percent) override;
    void _buildFinished(Entity& tower) override;
    void _buildCancelled(Entity& tower) override;
    void _saleBegun(Entity& tower) override;
    void _saleEnded(Entity& tower) override;
    void _setRepeat(const IAction& beam, bool goesOn) override;

    GEntity* _getGEntity(const Entity& entity) const override;
    void _addGEntity(Entity& shown) override;
    void _removeGEntity(Entity& gone) override;
    void _entityDestroyed(Entity& gone) override;
    void _turretSweeps(Entity& idle) override;

private:
    struct RepeatingSounds {
        std::vector<std::string> ids;  // every `period` ticks, one of these sounds is played at random
        int nextTick, period;
        Point at;
    };
    struct BuildingSite {
        WeakRef<Animation> animation;
        Own<GuiButton> button;
    };

    void placeBases();
    void removeSite(const Entity& tower, void (Animation::*endAnimation)());
    void updatePosition(const Entity& entity, GEntity& picture) const;
    void playRepeatingSounds(int tick);

    ISoundEngine& m_sounds;
    LogicalWorld* m_world = nullptr;
    std::unique_ptr<Gstage> m_stage;
    std::vector<std::unique_ptr<BaseOnMap>> m_bases;
    std::unordered_map<const Entity*, std::unique_ptr<GEntity>> m_entities;
    std::unordered_map<const Entity*, BuildingSite> m_sites;
    std::unordered_map<const Entity*, WeakRef<Animation>> m_saleAnimations;
    std::vector<std::unique_ptr<IMAction>> m_effects;
    std::vector<RepeatingSounds> m_repeatingSounds;
};

}  // namespace qor
