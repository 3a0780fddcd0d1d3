#pragma once

#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

#include "sound/sound_engine.h"
#include "stage/fire_effects.h"
#include "stage/gentity.h"
#include "stage/headquarters.h"
#include "world/core/battle_view.h"

namespace qor {

class LogicalWorld;

// Shows a battle and lets it be heard. The world runs the same with it as without: nothing of this ever
// changes the battle, and what fails here is logged and left out.
class BattlePicture : public IBattleView, public Listener {
public:
    // The world that this is given to says a few things already while it is made. The picture begins with
    // _begin, before the first tick.
    explicit BattlePicture(ISoundEngine& sounds) : m_sounds(sounds) {}
    ~BattlePicture() override;

    void _begin(LogicalWorld& world, RenderManager& pictures, std::string_view quality = Quality::ULTRA);

    // A displayed frame. The headquarters go on while the battle waits for another player.
    void _frame();

    Gstage& _getStage() { return *m_stage; }
    IntPoint _getGunPostion(const Entity& shooter) const;  // from where its shots come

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
    struct Sounds {
        std::vector<std::string> ids;
        int tick, period;
        Point at;
    };
    // A tower that is being built.
    struct Site {
        WeakRef<Animation> animation;
        Own<GuiButton> button;
    };

    void placeBases();
    void endSite(const Entity& tower, void (Animation::*how)());
    void follow(const Entity& entity, GEntity& picture) const;
    void playRepeatingSounds(int tick);

    ISoundEngine& m_sounds;
    LogicalWorld* m_world = nullptr;
    std::unique_ptr<Gstage> m_stage;
    std::vector<std::unique_ptr<BaseOnMap>> m_bases;
    std::unordered_map<const Entity*, std::unique_ptr<GEntity>> m_entities;
    std::unordered_map<const Entity*, Site> m_sites;
    std::unordered_map<const Entity*, WeakRef<Animation>> m_sales;
    std::vector<std::unique_ptr<IMAction>> m_effects;
    std::vector<Sounds> m_repeating;
};

}  // namespace qor
