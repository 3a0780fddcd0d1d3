#pragma once

#include "world/entities/aiming.h"
#include "world/entities/module.h"
#include "world/entities/range.h"
#include "world/entities/special_effects.h"

namespace qor {

class ActionInitRepair;
struct EconomicConfig;
struct BonusPlacerPair;

// Regularly heals one damaged tower of its owner.
class RepairModule : public IAuraModule {
public:
    RepairModule(int minHeal, int maxHeal, std::shared_ptr<RangeBasic> range, int fireMode,
                 std::shared_ptr<BasicAim> aiming, int frequency);

    void _init() override;
    void _dismiss() override;
    void _placeAura(Entity& tower) override { m_towers.push_back(&tower); }
    void _removeAura(Entity& tower) override;
    const RangeBasic& _getRange() const override { return *m_range; }
    void _repair();

private:
    int m_minHeal;
    int m_maxHeal;
    std::shared_ptr<RangeBasic> m_range;
    std::shared_ptr<BasicAim> m_aiming;
    int m_frequency;  // reference ticks (1/30 s) between two repairs
    std::vector<Entity*> m_towers;
    std::shared_ptr<ActionInitRepair> m_action;
};

// Adds a special effect to the weapons of its owner's towers within range.
class SpecialEffectPlacerModule : public IAuraModule {
public:
    SpecialEffectPlacerModule(std::shared_ptr<ISpecialEffect> effect, std::shared_ptr<RangeBasic> range,
                              int fireMode)
        : IAuraModule(fireMode), m_effect(std::move(effect)), m_range(std::move(range)) {}

    void _init() override;
    void _dismiss() override;
    void _placeAura(Entity& tower) override;
    void _removeAura(Entity& tower) override;
    const RangeBasic& _getRange() const override { return *m_range; }

private:
    std::shared_ptr<ISpecialEffect> m_effect;
    std::shared_ptr<RangeBasic> m_range;
    std::vector<AttackFactoryAbstract*> m_affected;  // a weapon is listed once per added effect
};

// Raises the player's income, depending on the bonus of the tile under the tower.
class EconomicBonusKeeperModule : public IModule {
public:
    EconomicBonusKeeperModule(const Bonus& ofTile, const EconomicConfig& rules);

    void _init() override;
    void _dismiss() override;

private:
    std::shared_ptr<Bonus> m_bonus;
};

// Gives the bonus of a tile to the tower on it.
void _placeBonus(const BonusPlacerPair& given, Entity& tower);

}  // namespace qor
